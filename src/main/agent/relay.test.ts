import { expect, test, vi } from 'vitest'
import { newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { type CommandRequest, createCommandQueue } from './command-queue'
import { createTraceRelay } from './trace-relay'

test('a task’s commands wait for each other, other tasks’ and urgent ones do not', async () => {
  const begun: string[] = []
  const open = new Map<string, (fails?: Error) => void>()
  const run = createCommandQueue(
    ({ id }) =>
      new Promise((resolve, reject) => {
        begun.push(id)
        open.set(id, (fails) => (fails ? reject(fails) : resolve(id)))
      }),
  )
  const ask = (id: string, taskId: string, command: CommandRequest['command']) =>
    run({ type: 'browser-request', id, taskId, epoch: '', command })
  const first = ask('1', 'a', { action: 'click' })
  const second = ask('2', 'a', { action: 'fill' })
  void ask('3', 'b', { action: 'click' })
  void ask('4', 'a', { action: 'agent_api', op: 'captcha.solve' })
  await vi.waitFor(() => expect(begun).toEqual(['4', '1', '3']))
  open.get('1')?.(new Error('失败'))
  await expect(first).rejects.toThrow('失败')
  await vi.waitFor(() => expect(begun).toContain('2'))
  open.get('2')?.()
  expect(await second).toBe('2')
})

test.each([
  ['a chunk that fits', 7, 'application', 400_000, true],
  ['one byte more', 7, 'application', 400_001, false],
  ['another account', 8, 'application', 100, false],
  ['a conversation', 7, 'conversation', 100, false],
] as const)('%s reaches the server or is kept', async (_, ownerUid, kind, bytes, passes) => {
  const state = emptyState(7)
  const task = newTask(state, { kind, ownerUid })
  const request = vi.fn<() => Promise<string>>(async () => 'taken')
  const body = { text: 'a'.repeat(bytes - JSON.stringify({ text: '' }).length) }
  const chunk = { type: 'agent-telemetry', id: '1', taskId: task.id, ownerUid, body } as const
  const outcome = await createTraceRelay({ state, request })({ ...chunk, finish: true }).catch(
    (error: Error) => error.message,
  )
  expect(outcome).toBe(passes ? 'taken' : 'trace upload pending')
  expect(request).toHaveBeenCalledTimes(passes ? 1 : 0)
})
