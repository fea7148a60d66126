import type { ModelMessage } from 'ai'
import { expect, test } from 'vitest'
import { fitContext } from './context'

const said = (text: string): ModelMessage => ({ role: 'user', content: text })

/** An answer that calls a tool, and the tool's result. */
const step = (toolName: string, value: string): ModelMessage[] => [
  {
    role: 'assistant',
    content: [{ type: 'tool-call', toolCallId: toolName, toolName, input: {} }],
  },
  {
    role: 'tool',
    content: [
      { type: 'tool-result', toolCallId: toolName, toolName, output: { type: 'text', value } },
    ],
  },
]

const lengths = (messages: ModelMessage[]) =>
  messages.flatMap(({ role, content }) =>
    role === 'tool' ? JSON.stringify(content).length > 1000 : [],
  )

test('only the latest view of the whole page stays, with the changes since', () => {
  const long = 'x'.repeat(2000)
  const messages = [
    said('继续'),
    ...step('observe', `网址：1${long}`),
    ...step('act', `1. 点击：完成\n\n网址：2${long}`),
    ...step('read_profile', long),
    ...step('act', `网页有这些变化：${long}`),
  ]
  expect(lengths(fitContext(messages))).toEqual([false, true, true, true])
})

test('a full context loses its oldest steps, call and result together, but nothing the user said', () => {
  const long = 'x'.repeat(3000)
  const steps = Array.from({ length: 40 }, () => step('read_job', long)).flat()
  const kept = fitContext([said('一'), ...steps, said('二'), ...step('read_job', long)], 9000)
  expect(JSON.stringify(kept).length).toBeLessThanOrEqual(9000)
  expect(kept.filter(({ role }) => role === 'user').map(({ content }) => content)).toEqual([
    '一',
    '二',
  ])
  const roles = kept.filter(({ role }) => role !== 'user').map(({ role }) => role)
  expect(roles.every((role, at) => role === (at % 2 ? 'tool' : 'assistant'))).toBe(true)
  expect(lengths(kept).at(-1)).toBe(true)
})
