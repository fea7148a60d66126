import { expect, it } from 'vitest'
import { TaskMessage } from '@/web/model/applications/task-message'
import { playableEvents, type ReplayActionEvent } from '@/web/model/browsers/replay-actions'
import {
  actionMarks,
  messageMarks,
  neighboursOf,
  spanOf,
  thinOut,
  userOperations,
} from './replay-timeline'

const span = { start: 1000, end: 2000 }

const said = (id: string, at: number, role: 'user' | 'assistant' = 'user') =>
  TaskMessage.parse({
    id,
    taskId: 'task-1',
    turn: 2,
    seq: at,
    role,
    type: 'text',
    content: { type: 'text', text: `说了 ${id}` },
    createdAt: new Date(at).toISOString(),
  })
const act = (id: string, timestamp: number, known: Partial<ReplayActionEvent> = {}) => ({
  id,
  actor: 'user' as const,
  action: 'click',
  phase: 'start' as const,
  timestamp,
  ...known,
})

it('plays what has a time, in order', () => {
  const events = [{ type: 3, timestamp: 9 }, { type: 4 }, { type: 2, timestamp: 5 }]
  expect(spanOf(playableEvents(events))).toEqual({ start: 5, end: 9 })
  expect(spanOf(playableEvents(undefined))).toEqual({ start: null, end: null })
})

it('marks where something was done, unless the recording has no length', () => {
  const actions = [
    act('a', 1250),
    act('a', 1300, { phase: 'success' }),
    act('b', 1500, { actor: 'agent', action: 'fill', phase: 'error' }),
  ]
  expect(actionMarks(actions, span)).toMatchObject([
    { percent: 25, title: '用户 · 点击' },
    { percent: 50, title: '岚舟 AI · 填写 · 失败', hasFailed: true },
  ])
  expect(actionMarks(actions, { start: 1000, end: 1000 })).toEqual([])
  const many = Array.from({ length: 1000 }, (_, index) => act(`${index}`, 1000 + index))
  expect(thinOut(actionMarks(many, span)).length).toBeLessThan(400)
})

it('leads through what the user did, past what was not recorded', () => {
  const messages = [said('早', 500), said('答', 1100, 'assistant'), said('中', 1400)]
  const actions = [
    act('typed', 1200, { action: 'text' }),
    act('typed', 1210, { action: 'text', phase: 'success' }),
    act('lost', 1300, { phase: 'error' }),
    act('agent', 1350, { actor: 'agent' }),
  ]
  const operations = userOperations(
    messages,
    actions,
    [{ id: 'd', timestamp: 2500, label: '打开弹窗' }],
    span,
  )
  expect(operations.map(({ id, title, isReachable }) => [id, title, isReachable])).toEqual([
    ['早', '用户消息：说了 早', false],
    ['action:typed:start', '浏览器输入', true],
    ['action:lost:error', '浏览器点击（失败）', true],
    ['中', '用户消息：说了 中', true],
    ['activity:d', '打开弹窗', false],
  ])
  const around = (id: string | null) => {
    const { previous, next } = neighboursOf(operations, id)
    return [previous?.id, next?.id]
  }
  expect(around(null)).toEqual([undefined, 'action:typed:start'])
  expect(around('action:typed:start')).toEqual([undefined, 'action:lost:error'])
  expect(around('activity:d')).toEqual(['中', undefined])
  expect(messageMarks(messages, span).map(({ key }) => key)).toEqual(['答', '中'])
})
