import { expect, it } from 'vitest'
import { makeProfileRecord } from '@/platform/server/profiles/samples'
import { testServer } from '@/platform/server/test-client'
import { writeByRules } from './write-by-rules'

it('introduces the user in sentences, however their résumé parts its points', async () => {
  const { store, signIn } = testServer()
  await signIn()
  const [report] = store.reports.all()
  const told = '1. 采写稿件 38 篇；\n2. 值守热线。\n'
  const job = { company: '晨报社', position: '记者', start_time: '2026-07', end_time: '2026-10' }
  const profile = makeProfileRecord({ work_experience: [{ ...job, job_description: told }] })
  const source = { report: report!, profile, writeUps: [], questions: [] }
  expect(writeByRules('intro', source).selfIntroduction).toContain(
    '在晨报社担任记者，采写稿件 38 篇；值守热线。',
  )
})
