import { afterEach, expect, test, vi } from 'vitest'
import { createLocalServer } from '@/platform/server'
import type { MessageFromWorker } from '@/web/model/agent-messages'
import { createMainLine } from './main-line'
import { makeRun } from './testing'
import { createWorker } from './worker'

afterEach(() => void vi.restoreAllMocks())

test('an application’s next turn knows what the user said during the last one', async () => {
  const server = createLocalServer()
  const address = await server.listen()
  const token = server.accounts.signIn(60001)
  const task = server.tasks.add({ uid: 60001, status: 'IDLE' })
  const asked = vi.spyOn(globalThis, 'fetch')
  const heard: MessageFromWorker[] = []
  const line = createMainLine((message) => {
    heard.push(message)
    if (message.type !== 'browser-request') return
    queueMicrotask(() => line.settle({ id: message.id, error: '没有网页' }))
  })
  const worker = createWorker({ line, telemetry: null, revision: '', silence: 10_000 })
  const run = makeRun({
    kind: 'application',
    taskId: task.id,
    text: '继续',
    model: {
      provider: 'local',
      model: 'scripted',
      baseURL: `${address}/api/desktop-agent/applications/${task.id}/llm`,
      token,
    },
  })
  const first = worker.receive(run)
  void worker.receive({
    type: 'splice',
    id: 's',
    taskId: task.id,
    epoch: 'first',
    text: '我在杭州',
  })
  await first
  await worker.receive({ ...run, epoch: 'second' })
  expect(heard.find(({ type }) => type === 'reply')).toMatchObject({ result: { accepted: true } })
  const { messages } = JSON.parse(asked.mock.lastCall?.[1]?.body as string) as {
    messages: object[]
  }
  expect(messages).toContainEqual({ role: 'user', content: '我在杭州' })
  await server.close()
})
