import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { ServerError } from '@/src/main/account'
import { TaskControls } from '@/src/main/runs'
import { newTask, type TaskTab } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { extractReplayActions } from '@/web/model/browsers/replay-actions'
import type { RecordingChunk, RecordingFinish } from '@/web/model/client/desktop-recording'
import { createRecorder } from './index'

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

/** A client that records an application; the test says what its page does and what the server answers. */
function openRecording({ isRegistered = true } = {}) {
  const state = emptyState(7)
  const task = newTask(state, { kind: 'application' })
  task.serverTask = isRegistered
  const shell = createMemoryShell()
  let buffered: object[] = []
  function take() {
    const taken = buffered.map((event) => ({
      event,
      isCheckout: false,
      pageUrl: 'https://jobs.cn/',
      pageTitle: '',
      emittedAt: Date.now(),
    }))
    buffered = []
    return JSON.stringify(taken)
  }
  const addTab = (id: string) => {
    const view = shell.createView({ partition: 'site' })
    view.page.answer = (script) => (script.includes('.take(') ? take() : undefined)
    const tab = { id, taskId: task.id, view } as unknown as TaskTab
    state.tabs.set(id, tab)
    task.activeTabId = id
    return tab
  }
  const tab = addTab('first')
  const { page } = shell.views[0]!

  const chunks: RecordingChunk[] = []
  const ends: RecordingFinish[] = []
  /** A status with which the server refuses; 0 when it cannot be reached. */
  const server = { refusal: null as number | null }
  const leases = new TaskControls()
  const recorder = createRecorder({
    state,
    leases,
    server: {
      async request(route, { body } = {}) {
        if (route.endsWith('/finish')) ends.push(body as RecordingFinish)
        else chunks.push(structuredClone(body as RecordingChunk))
        if (server.refusal !== null) throw new ServerError('不行', server.refusal)
      },
    },
  })
  recorder.inject(tab)
  return {
    state,
    task,
    tab,
    page,
    addTab,
    leases,
    recorder,
    server,
    chunks,
    ends,
    happen: (count: number, event: object = { type: 3, data: {} }) =>
      void buffered.push(...Array.from({ length: count }, () => event)),
    pass: async (ms: number) => {
      vi.advanceTimersByTime(ms)
      await recorder.collect(tab)
    },
    sent: () => chunks.splice(0).map(({ seq, events }) => [seq, events.length]),
    asked: () => page.scripts.at(-1),
  }
}

test('many events leave at once, few every four seconds, all under numbers without gaps', async () => {
  const { happen, pass, sent, chunks } = openRecording()
  happen(2500)
  await pass(100)
  expect(sent()).toEqual([[0, 2000]])
  await pass(3900)
  expect(sent()).toEqual([])
  await pass(100)
  const { sessionId, segment, startedAt } = chunks[0]!
  expect([sessionId.length, segment, startedAt]).toEqual([
    36,
    'desktop-1000000',
    new Date(1_000_000).toISOString(),
  ])
  expect(sent()).toEqual([[1, 500]])
})

test('what got no answer comes again as it was, whatever has happened meanwhile', async () => {
  const { happen, pass, sent, server } = openRecording()
  server.refusal = 0
  happen(3)
  await pass(4000)
  happen(5)
  await pass(2000)
  server.refusal = null
  await pass(2000)
  await pass(4000)
  expect(sent()).toEqual([
    [0, 3],
    [0, 3],
    [0, 3],
    [1, 5],
  ])
})

test('what is refused for good is given up, and the recording goes on with a whole page', async () => {
  const { happen, pass, sent, server, asked } = openRecording()
  happen(1)
  await pass(4000)
  server.refusal = 413
  happen(2)
  await pass(4000)
  server.refusal = null
  expect(sent()).toEqual([
    [0, 1],
    [1, 2],
  ])
  happen(4)
  await pass(20_000)
  expect(sent()).toEqual([])
  await pass(10_000)
  expect(asked()).toContain('take(true)')
  expect(sent()).toEqual([[1, 4]])
  await pass(2000)
  expect(asked()).toContain('take(false)')
})

test('without a server the list stays bounded', async () => {
  const { happen, pass, chunks, server } = openRecording()
  server.refusal = 0
  for (let round = 0; round < 20; round += 1) {
    happen(1, { type: 2, data: 'x'.repeat(2 ** 20) })
    await pass(2000)
  }
  server.refusal = null
  chunks.splice(0)
  await pass(2000)
  await pass(4000)
  expect(JSON.stringify(chunks).length).toBeLessThan(2 ** 24)
})

test('only the page in front is recorded, and each begins whole', async () => {
  const { happen, pass, sent, addTab, recorder, page, task } = openRecording()
  await pass(100)
  const second = addTab('second')
  happen(3)
  await pass(4000)
  expect(sent()).toEqual([])
  await recorder.collect(second)
  task.activeTabId = 'first'
  await pass(4000)
  expect(page.scripts.at(-1)).toContain('take(true)')
  page.asleep = true
  const { length } = page.scripts
  await pass(4000)
  expect(page.scripts).toHaveLength(length)
})

test('a page that was there before its application was registered is recorded from the first run on', async () => {
  const { happen, pass, sent, task, leases, page } = openRecording({ isRegistered: false })
  happen(2)
  await pass(4000)
  expect([sent(), page.scripts]).toEqual([[], []])
  task.serverTask = true
  leases.acquire(task.id)
  expect(page.scripts).toHaveLength(1)
  await pass(4000)
  expect(sent()).toEqual([[0, 2]])
})

test('marks say who acted: the agent by its steps, the user by what the page saw', async () => {
  const { happen, pass, chunks, recorder, task, leases } = openRecording()
  const click = () => {
    happen(1, { type: 3, timestamp: Date.now(), data: { source: 2, type: 2 } })
    vi.advanceTimersByTime(10)
  }
  const step = (phase: string) => {
    const timestamp = Date.now()
    recorder.mark(task, { id: 'step', actor: 'agent', action: '点击', phase, timestamp })
    vi.advanceTimersByTime(10)
  }
  click()
  leases.acquire(task.id)
  step('start')
  click()
  step('success')
  leases.stop(task.id)
  click()
  await pass(4000)
  const actions = extractReplayActions(chunks.flatMap(({ events }) => events.map((e) => e.event)))
  expect(actions.map(({ actor, phase }) => `${actor} ${phase}`)).toEqual([
    'user start',
    'agent start',
    'agent success',
    'user start',
  ])
})

test('the end brings the rest along; a recording of which nothing arrived has none', async () => {
  const { happen, pass, sent, ends, recorder, task } = openRecording()
  happen(1)
  await pass(4000)
  happen(2100)
  await recorder.finish(task)
  await vi.waitFor(() => expect(ends).toHaveLength(1))
  expect(sent()).toEqual([
    [0, 1],
    [1, 2000],
    [2, 100],
  ])
  expect(ends[0]).toMatchObject({ status: 'completed' })

  const offline = openRecording()
  offline.server.refusal = 0
  offline.happen(1)
  await offline.recorder.finish(offline.task)
  await vi.waitFor(() => expect(offline.chunks).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(100)
  expect(offline.ends).toEqual([])
})
