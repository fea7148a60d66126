import type { ChildProcess } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'
import { type AgentDuties, createAgent } from './agent'
import type { AgentSource } from './agent-source'
import { startProcess } from './worker-process'

// Every case starts a process, on machines that may be busy.
const WITHIN = { interval: 20 }

const READY_MS = 20_000
const END_MS = 6000
const programs = {
  hangs: 'setInterval(() => {}, 1000); process.on("disconnect", () => {})',
  ends: 'process.exit(3)',
  // Says whatever it is told to say, and answers nothing by itself.
  works: `process.on('message', ({ text }) => text && process.send(JSON.parse(text)))
    process.on('disconnect', () => process.exit())
    process.send({ type: 'ready', model: 'known' })`,
  dies: `process.send({ type: 'ready', model: 'known' }, () => process.exit(1))`,
  // Its first task is too much for it.
  breaks: `process.on('message', () =>
      process.send({ type: 'fatal', message: 'fault' }, () => process.exit(1)))
    process.send({ type: 'ready', model: 'known' })`,
}
type Program = keyof typeof programs

let root: string
let agent: ReturnType<typeof createAgent> | undefined

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'agents-'))
  for (const [name, text] of Object.entries(programs)) {
    mkdirSync(join(root, name))
    writeFileSync(join(root, name, 'worker.js'), text)
  }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(async () => {
  const closed = agent?.close()
  await vi.advanceTimersByTimeAsync(END_MS)
  await closed
  vi.useRealTimers()
  rmSync(root, { recursive: true })
})

/** The first program is in use; each time it is given up, the next one follows. */
function startAgent(chosen: Program[], given: Partial<AgentDuties> = {}, shellVersion = '1') {
  const state = emptyState(7)
  const left = [...chosen]
  const source: AgentSource = {
    enabled: true,
    get version() {
      return left[0]!
    },
    shellVersion: '1',
    beginBoot: () => join(root, left[0]!),
    confirmBoot: () => {},
    rollback: () => left.length > 1 && left.shift() !== undefined,
    activatePending: () => false,
  }
  const track = vi.fn<(event: string, details: object) => void>()
  const endRun = vi.fn<AgentDuties['endRun']>()
  const relaunch = vi.fn<() => void>()
  const children: ChildProcess[] = []
  agent = createAgent({
    state,
    source,
    launch: (folder) => {
      const child = startProcess({
        path: join(folder, 'worker.js'),
        runtime: process.execPath,
        env: process.env,
      })
      children.push(child)
      return child
    },
    shellVersion,
    request: async () => null,
    busyTasks: () => 0,
    publish: () => {},
    relaunch,
    track,
  })
  void agent.start({
    carryOut: async () => null,
    endRun,
    abandonRuns: () => {},
    drainQueue: () => {},
    ...given,
  })
  const running = agent
  return {
    agent,
    state,
    track,
    endRun,
    relaunch,
    children,
    isReady: () => vi.waitFor(() => expect(running.isReady()).toBe(true), WITHIN),
    /** Lets the worker report something. */
    hear: (message: MessageFromWorker) => {
      const text = JSON.stringify(message)
      running.send({ type: 'splice', id: '', taskId: '', epoch: '', text })
    },
  }
}

test.each([
  ['hangs', 'ready_timeout'],
  ['ends', 'exit_before_ready'],
] as const)(
  'an agent that %s at its start is replaced by the one before',
  async (first, reason) => {
    const { state, isReady, track } = startAgent([first, 'works'])
    if (first === 'hangs') {
      await vi.advanceTimersByTimeAsync(READY_MS)
      await vi.advanceTimersByTimeAsync(END_MS)
    }
    await isReady()
    expect(state.agent).toMatchObject({ ready: true, agentError: null, agentVersion: 'works' })
    const details = expect.objectContaining({ action: 'agent_failure', reason })
    expect(track.mock.calls).toEqual([['desktop_workbench_update', details]])
  },
)

test('an agent that hangs has ended before the client starts anew without it', async () => {
  const { children, relaunch } = startAgent(['hangs', 'works'], {}, '2')
  await vi.advanceTimersByTimeAsync(READY_MS)
  expect(relaunch).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(END_MS)
  await vi.waitFor(() => expect(relaunch).toHaveBeenCalledOnce(), WITHIN)
  expect(children.map(({ signalCode }) => signalCode)).toEqual(['SIGKILL'])
})

test('with no agent to fall back to the client says so', async () => {
  const { state } = startAgent(['hangs'])
  await vi.advanceTimersByTimeAsync(READY_MS)
  expect(state.agent.agentError).toBe('本地 Agent 启动失败，请重启或更新客户端')
})

test('a worker that breaks down takes its runs with it and is replaced', async () => {
  const abandonRuns = vi.fn<AgentDuties['abandonRuns']>()
  const { agent: started, state, isReady } = startAgent(['breaks', 'works'], { abandonRuns })
  await isReady()
  started.send({ type: 'stop', taskId: 'any' })
  await vi.waitFor(() => expect(state.agent.agentVersion).toBe('works'), WITHIN)
  await isReady()
  expect(abandonRuns).toHaveBeenCalledWith('本地 Agent 已退出，重启 App 后可继续')
})

test('a worker that is gone is started anew, without one to fall back to as well', async () => {
  const abandonRuns = vi.fn<AgentDuties['abandonRuns']>()
  const { state, isReady, children } = startAgent(['works'], { abandonRuns })
  await isReady()
  children[0]!.kill('SIGKILL')
  await vi.waitFor(() => expect(children).toHaveLength(2), WITHIN)
  await isReady()
  expect(state.agent.agentError).toBeNull()
  expect(abandonRuns).toHaveBeenCalledWith(expect.stringContaining('已重新启动'))
})

test('one that dies each time is not started for ever', async () => {
  const { state, children } = startAgent(['dies'])
  const gone = '本地 Agent 已退出，重启 App 后可继续'
  await vi.waitFor(() => expect(state.agent.agentError).toBe(gone), WITHIN)
  expect(children).toHaveLength(3)
})

test('a worker that does not confirm a stop within 30 seconds is replaced', async () => {
  const abandonRuns = vi.fn<AgentDuties['abandonRuns']>()
  const { agent: started, state, isReady, hear } = startAgent(['works'], { abandonRuns })
  await isReady()
  const [quick, hung] = [newTask(state), newTask(state)]
  for (const task of [quick, hung]) {
    Object.assign(task, { stopping: true })
    started.send({ type: 'stop', taskId: task.id })
  }
  hear({ type: 'stopped', taskId: quick.id })
  await vi.waitFor(() => expect(quick.stopping).toBe(false), WITHIN)
  // Waiting has moved the clock a little, too.
  await vi.advanceTimersByTimeAsync(20_000)
  expect([abandonRuns.mock.calls.length, hung.stopping]).toEqual([0, true])
  await vi.advanceTimersByTimeAsync(10_000)
  await isReady()
  expect(hung.stopping).toBe(false)
  expect(abandonRuns).toHaveBeenCalledExactlyOnceWith(
    '本地 Agent 没有响应，已重新启动。请核对网页后，发送消息继续。',
  )
})

test('a question to a silent worker fails after 30 seconds', async () => {
  const { agent: started, isReady } = startAgent(['works'])
  const splice = { type: 'splice', taskId: 't', epoch: 'e', text: '' } as const
  await isReady()
  const call = started.call(splice)
  vi.advanceTimersByTime(29_999)
  expect(await Promise.race([call, Promise.resolve('waits')])).toBe('waits')
  vi.advanceTimersByTime(1)
  await expect(call).rejects.toThrow('本地 Agent 没有响应')
})

test('only the run in flight reports; a confirmed stop always counts', async () => {
  const { state, isReady, hear, endRun } = startAgent(['works'])
  await isReady()
  const task = newTask(state, { kind: 'conversation' })
  Object.assign(task, { epoch: 'now', status: 'running', stopping: true })
  const result = { type: 'result', taskId: task.id, text: '', endReason: 'completed' } as const
  hear({ ...result, epoch: 'before' })
  hear({ type: 'trace', taskId: task.id, epoch: 'now', name: '正在查岗位' })
  hear({ type: 'stopped', taskId: task.id })
  await vi.waitFor(
    () => expect(task).toMatchObject({ trace: '正在查岗位', stopping: false }),
    WITHIN,
  )
  expect(endRun).not.toHaveBeenCalled()
  hear({ ...result, epoch: 'now' })
  await vi.waitFor(() => expect(endRun).toHaveBeenCalledTimes(1), WITHIN)
})
