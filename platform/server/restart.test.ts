import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { materialCalls } from '@/web/model/calls/materials'
import { taskCalls } from '@/web/model/calls/tasks'
import { uploadCalls } from '@/web/model/calls/uploads'
import { createClock } from './clock'
import type { ReadResume } from './resumes/read-resume-file'
import { MORNING, testServer } from './test-client'

const SECOND = 1000
let data: string
beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'lanzhou-data-'))
})
afterEach(() => rmSync(data, { recursive: true }))

it('takes up after a stop what was under way, with the login and the files', async () => {
  let finishReading = () => {}
  const readResume = () =>
    new Promise<ReadResume>((resolve) => (finishReading = () => resolve({ status: 'FAILED' })))
  const first = testServer({ data, readResume })
  const token = await first.signIn('13712345678')
  const tasks = first.apiOf(taskCalls, token)
  const url = 'https://campus.example/jobs/7'
  const { id } = await tasks.create({ body: { url } })
  const file = new File(['姓名：周宁'], '简历.txt')
  await first.apiOf(uploadCalls, token).upload({ form: { file, type: 'resume' } })
  first.clock.advance(3 * SECOND)
  expect((await tasks.read({ id })).status).toBe('RUNNING')
  const said = await tasks.messages({ id })
  await first.close()
  finishReading()

  const clock = createClock({ startAt: MORNING + 3 * SECOND, runs: false })
  const second = testServer({ data, clock })
  const resumed = second.apiOf(taskCalls, token)
  expect(await resumed.messages({ id })).toEqual(said)
  clock.advance(60 * SECOND)
  expect(await resumed.read({ id })).toMatchObject({
    status: 'IDLE',
    attention: { action: '登录招聘网站' },
  })
  const texts = (await resumed.messages({ id })).map(({ content }) => content)
  expect(texts.filter((one) => one.type === 'text')).toHaveLength(2)

  clock.advance(120 * SECOND)
  const [resume] = await vi.waitFor(async () => {
    const found = await second.apiOf(materialCalls, token).list()
    expect(found).toMatchObject([{ name: '简历.txt', parseStatus: 'PARSED' }])
    return found
  })
  const stored = await second.app.request(new URL(resume!.path).pathname)
  expect(await stored.text()).toBe('姓名：周宁')
  await second.close()
})

it('brings the samples once, and never back to who has deleted them', async () => {
  const first = testServer({ data })
  const token = await first.signIn()
  const body = { phone: '13800138000' }
  expect((await first.call('DELETE', '/user/account', body, token)).status).toBe(200)
  await first.close()
  const second = testServer({ data })
  const phones = second.store.accounts.all().map(({ phone }) => phone)
  expect(phones).toContain('13900139000')
  expect(phones).not.toContain('13800138000')
  expect(second.store.positions.all()).toEqual([])
  await second.close()
})
