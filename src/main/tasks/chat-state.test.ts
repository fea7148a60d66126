import { expect, test } from 'vitest'
import { acceptDelta, acceptMessage, messageDto, settleStreaming } from './chat-state'
import { newTask } from './new-task'
import { emptyState } from './testing'

const piece = (attemptId: string, text: string) => ({
  attemptId,
  text,
  reasoning: '',
  createdAt: 't',
})
const reply = (text: string) =>
  ({ id: 'w', role: 'assistant', content: { type: 'text', text }, createdAt: 't' }) as const

test('a reply streams in, is replaced by the finished one, and belongs to its run', () => {
  const task = newTask(emptyState())
  Object.assign(task, { epoch: 'one' })
  acceptDelta(task, piece('a', '第一次'))
  acceptDelta(task, piece('b', '你'))
  acceptDelta(task, piece('b', '好'))
  expect(task.streaming?.text).toBe('你好')

  acceptMessage(task, reply('你好'))
  acceptMessage(task, { ...reply('不记'), role: 'user' })
  acceptMessage(task, reply('你好。'))
  expect(task.streaming).toBeNull()
  Object.assign(task, { epoch: 'two' })
  acceptMessage(task, reply('再见'))
  expect(task.messages.map(({ text }) => text)).toEqual(['你好。', '再见'])
})

test('a run that ends early keeps what was written', () => {
  const task = newTask(emptyState())
  acceptDelta(task, piece('a', '正在'))
  settleStreaming(task)
  settleStreaming(task)
  expect(task.messages).toMatchObject([{ sourceId: 'partial:a', role: 'assistant', text: '正在' }])
  acceptDelta(task, piece('b', ''))
  settleStreaming(task)
  expect([task.messages.length, task.streaming]).toEqual([1, null])
})

test.each([
  [
    { role: 'user', delivery: 'cancelled' },
    { type: 'text', text: '好', delivery: 'failed' },
  ],
  [
    { role: 'user', delivery: 'queued' },
    { type: 'text', text: '好', delivery: 'queued' },
  ],
  [{ role: 'user' }, { type: 'text', text: '好', delivery: 'consumed' }],
  [{ role: 'assistant' }, { type: 'text', text: '好' }],
  [{ role: 'system' }, { type: 'status', status: 'IDLE', reason: '好' }],
] as const)('the chat shows %j as %j', (given, content) => {
  const message = { id: 'm', text: '好', time: 't', ...given }
  expect(messageDto(message, 'task', 3)).toEqual({
    id: 'm',
    taskId: 'task',
    role: given.role,
    type: content.type,
    content,
    turn: 1,
    seq: 3,
    createdAt: 't',
  })
})
