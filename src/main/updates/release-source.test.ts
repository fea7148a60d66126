import { expect, test } from 'vitest'
import { createReleaseSource, type UpdateStatus } from './release-source'

type Found = { status: UpdateStatus; version?: string } | Error

const answer = (found: Found) => async () => {
  if (found instanceof Error) throw found
  return found as never
}

const same = { status: 'current', version: 'w' } as const
const sameAgent = { status: 'current', version: 'a' } as const
const tooNew = { status: 'needs-app-update', version: 'w9' } as const

test.each<[string, Found, Found, object]>([
  ['nothing new', same, sameAgent, { status: 'current', version: 'w:a' }],
  ['a new agent', same, { status: 'ready', version: 'a2' }, { status: 'ready', version: 'w:a2' }],
  [
    'a new workbench, no answer about agents',
    { status: 'downloaded', version: 'w2' },
    new Error('agent'),
    { status: 'ready', version: 'w2:a' },
  ],
  [
    'a workbench for a newer client',
    tooNew,
    sameAgent,
    { status: 'needs-app-update', version: 'w:a' },
  ],
  [
    'the same with a new agent',
    tooNew,
    { status: 'ready', version: 'a2' },
    { status: 'ready', version: 'w:a2' },
  ],
  [
    'no feed of workbenches',
    { status: 'disabled' },
    sameAgent,
    { status: 'current', version: 'w:a' },
  ],
  ['no answer about workbenches', new Error('workbench'), sameAgent, new Error('workbench')],
  ['no answer at all', new Error('workbench'), new Error('agent'), new Error('workbench')],
])('%s', async (_name, workbench, agent, outcome) => {
  const source = createReleaseSource(
    { version: 'w', refresh: answer(workbench) },
    { version: 'a', refresh: answer(agent) },
    async () => {},
  )
  expect(await source.refresh().catch((error: unknown) => error)).toEqual(outcome)
})

test('an agent that takes over at once needs no restart; one found earlier stays news', async () => {
  const agent = { version: 'a', refresh: answer({ status: 'ready', version: 'a2' }) }
  let isIdle = false
  const source = createReleaseSource({ version: 'w', refresh: answer(same) }, agent, async () => {
    if (isIdle) agent.version = 'a2'
  })
  expect((await source.refresh()).status).toBe('ready')
  agent.refresh = answer(new Error('offline'))
  expect(await source.refresh()).toEqual({ status: 'ready', version: 'w:a2' })
  agent.refresh = answer({ status: 'ready', version: 'a2' })
  isIdle = true
  expect(await source.refresh()).toEqual({ status: 'current', version: 'w:a2' })
})
