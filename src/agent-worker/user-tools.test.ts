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
    findUnpressed: () => '',
    findUnseen: () => '',
    notePage: async () => {},
  }
  const parts = { ask, run, signal: new AbortController().signal }
  const tools = userTools(parts, {} as Parameters<typeof userTools>[1], {}, form)
  const outcome = await tools.request_operation_confirmation!.run(card, 'call')
  expect(outcome.handsOver).toBe(true)
  expect(ask).toHaveBeenCalledTimes(count)
})

it.each([
  ['changed by hand', true, false, true],
  ['changed by nobody known', false, false, undefined],
  ['filled in by the agent', true, true, undefined],
])('leaves a form to its user for sending that was %s since they approved', async (...given) => {
  const [, isTouched, isFilled, handsOver] = given
  const todo = { id: crypto.randomUUID(), kind: 'action', action: '完成投递', createdAt: '' }
  const ask = async () => ({ ...todo, createdAt: new Date().toISOString() })
  const confirmation = { id: 'card', approved: true }
  const missed = { said: [], forms: [], isTouched }
  const run = makeRun({ model, kind: 'application', confirmation, missed })
  const form = {
    pages: () => [],
    noteCard: () => undefined,
    changesSince: () => ['邮箱：a → b'],
    findUnpressed: () => '',
    findUnseen: () => '',
    notePage: async () => {},
    isFilled: () => isFilled,
  }
  const parts = { ask, run, signal: new AbortController().signal }
  const tools = userTools(
    parts,
    { seen: null } as unknown as Parameters<typeof userTools>[1],
    {},
    form,
  )
  const outcome = await tools.hand_over_submission!.run({ instructions: '点击提交' }, 'call')
  expect(outcome.handsOver).toBe(handsOver)
})

it.each([
  ['点击「提交申请」', 'submit'],
  ['正式投递这份简历', 'submit'],
  ['点击「删除」，旧简历不再保留', 'irreversible'],
])('asks once for a form that can no longer be changed when it is sent: %s', async (...given) => {
  const [summary, operation] = given
  const ask = vi.fn<(command: object) => Promise<object>>(async () => ({}))
  const run = makeRun({ model, kind: 'application' })
  const form = {
    pages: () => [],
    noteCard: () => undefined,
    changesSince: () => [],
    findUnpressed: () => '',
    findUnseen: () => '',
    notePage: async () => {},
  }
  const nodes = ['删除', '提交申请'].map((name) => ({ ref: '7', role: 'button', name }))
  const page = { seen: { nodes } }
  const parts = { ask, run, signal: new AbortController().signal }
  const tools = userTools(parts, page as Parameters<typeof userTools>[1], {}, form)
  const step = {
    operation: 'irreversible',
    summary,
    consequences: '提交后不可修改',
  }
  await tools.request_operation_confirmation!.run(step, 'call')
  const value = { operation, consequences: expect.stringContaining('提交后不可修改') }
  expect(ask).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ value: expect.objectContaining(value) }),
  )
})
