import { expect, it, vi } from 'vitest'
import { describeStep } from '@/web/model/applications/filled-form'
import { makeRun } from './testing'
import { userTools } from './user-tools'

const asked = { summary: '删除旧简历', operation: 'irreversible' } as const
const shown = { ...asked, summary: describeStep(asked.summary) }
const model = { provider: 'own', model: 'own', baseURL: 'http://127.0.0.1', token: 'a' }

it.each([
  ['pending', asked, 0],
  ['pending', { ...asked, consequences: '不能恢复' }, 1],
  ['approved', asked, 1],
] as const)('while a card is %s, asking for %j puts up %i more', async (status, card, count) => {
  const ask = vi.fn<(command: object) => Promise<object>>(async () => ({}))
  const confirmationState = { ...shown, id: crypto.randomUUID(), status }
  const run = makeRun({ model, kind: 'application', confirmationState })
  const form = {
    pages: () => [],
    noteCard: () => undefined,
    changesSince: () => [],
    notePage: async () => {},
  }
  const parts = { ask, run, signal: new AbortController().signal }
  const tools = userTools(parts, {} as Parameters<typeof userTools>[1], {}, form)
  const outcome = await tools.request_operation_confirmation!.run(card, 'call')
  expect(outcome.handsOver).toBe(true)
  expect(ask).toHaveBeenCalledTimes(count)
})
