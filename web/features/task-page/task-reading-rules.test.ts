import { expect, test } from 'vitest'
import type { DeliveryState, TaskMessage } from '@/web/model/applications/task-message'
import { isCatchUpDue } from './task-reading-rules'

const sent = (delivery: DeliveryState) =>
  ({ content: { type: 'text', text: '', delivery } }) as TaskMessage

const calm = { status: 'IDLE' as const, messages: [], isConnected: true, quietFor: 60_000 }

test.each([
  ['a waiting task with an open stream', calm, false],
  ['a waiting task without a stream', { ...calm, isConnected: false }, true],
  ['a working agent that spoke just now', { ...calm, status: 'RUNNING', quietFor: 2_000 }, false],
  ['a working agent that fell silent', { ...calm, status: 'RUNNING', quietFor: 7_000 }, true],
  ['a message that nobody has taken', { ...calm, messages: [sent('queued')] }, true],
  ['an ended task without a stream', { ...calm, status: 'CLOSED', isConnected: false }, false],
  [
    'an ended task with an open message',
    { ...calm, status: 'CLOSED', messages: [sent('sending')] },
    true,
  ],
] as const)('reads again: %s', (_, shown, isDue) => {
  expect(isCatchUpDue({ ...shown, messages: [...shown.messages] })).toBe(isDue)
})
