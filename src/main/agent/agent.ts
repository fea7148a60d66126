import type { ChildProcess } from 'node:child_process'
import { type ClientState, confirmStop } from '@/src/main/tasks'
import { errorClass } from '@/src/main/usage'
import { MessageFromWorker, type MessageToWorker } from '@/web/model/agents/agent-messages'
import type { AgentSource } from './agent-source'
import { type CommandRequest, createCommandQueue } from './command-queue'
import { createReports, type ReportParts } from './reports'
import { createTraceRelay, type TraceRelayParts } from './trace-relay'
import { createWorkerCalls } from './worker-calls'
import { endProcess, hasEnded } from './worker-process'

const READY_MS = 20_000
const STOP_MS = 30_000
const EXITED = '本地 Agent 已退出，重启 App 后可继续'
const GONE = '本地 Agent 意外退出，已重新启动。请核对网页后，发送消息继续。'
/** One that ends sooner than this each time is not started for ever. */
const STEADY_MS = 60_000
const MOST_CRASHES = 3
const HUNG = '本地 Agent 没有响应，已重新启动。请核对网页后，发送消息继续。'
const NOT_STARTED = '本地 Agent 启动失败，请重启或更新客户端'

export interface AgentParts {
  state: ClientState
  source: AgentSource
  /** Starts the agent in a folder of the source; null when there is none. */
  launch: (folder: string, version: string) => ChildProcess | null
  /** The main process's own version, when it came with a downloaded agent. */
  shellVersion: string | null
  request: TraceRelayParts['request']
  /** Over all accounts. */
  busyTasks: () => number
  publish: () => void
  /** Starts the client anew with the main process that the agent needs. */
  relaunch: () => void
  track: (event: string, details: object) => void
}

/** What the client does on the agent's word. */
export interface AgentDuties extends Omit<ReportParts, 'state' | 'publish'> {
  /** Carries out what the agent wants done outside itself. */
  carryOut: (request: CommandRequest) => Promise<unknown>
  /** Ends every run of a worker that is gone. */
  abandonRuns: (reason: string) => void
}

/** The agent program: a process of its own that is replaced when it does not come up. */
export function createAgent(parts: AgentParts) {
  const { state, source, publish } = parts
  const { agent: facts } = state
  const retiring = new WeakSet<ChildProcess>()
  /** By task: stops that the worker has not confirmed yet. */
  const stops = new Map<string, NodeJS.Timeout>()
  let worker: ChildProcess | null = null
  /** There is no worker before they are known. */
  let duties: Duties
  let bootTimer: NodeJS.Timeout | undefined
  let switching = false
  let used = false
  let readyAt = 0
  let crashes = 0

  const post = (message: MessageToWorker): boolean => {
    if (!worker?.connected) return false
    // A channel that closes meanwhile is told by the exit.
    worker.send(message, () => {})
    return true
  }
  const calls = createWorkerCalls(post)
  const relayTrace = createTraceRelay({ state, request: parts.request })

  const isCurrent = (child: ChildProcess) =>
    !state.closing && worker === child && !retiring.has(child)

  function fail(reason: string): void {
    facts.ready = false
    facts.agentError = reason
    publish()
  }

  const reportFailure = (reason: string, detail: object = {}) =>
    parts.track('desktop_workbench_update', {
      action: 'agent_failure',
      component: 'agent',
      reason,
      ...detail,
    })

  function beginBoot(): string {
    try {
      return source.beginBoot()
    } catch (error) {
      reportFailure('begin_boot_failed', errorClass(error))
      source.rollback()
      return source.beginBoot()
    }
  }

  async function boot(): Promise<void> {
    try {
      const folder = beginBoot()
      facts.agentVersion = source.version
      const child = parts.launch(folder, source.version)
      if (child) attend(child)
      else fail('未找到本地 Agent 依赖，请按 README 准备工作区')
    } catch {
      fail(NOT_STARTED)
    }
  }

  function attend(child: ChildProcess): void {
    worker = child
    clearTimeout(bootTimer)
    bootTimer = setTimeout(() => {
      if (!facts.ready) void recover(child, 'ready_timeout')
    }, READY_MS).unref()
    watch(child)
  }

  function watch(child: ChildProcess): void {
    child.on('message', (message) => {
      const known = MessageFromWorker.safeParse(message)
      if (known.success && isCurrent(child)) receive(child, known.data)
    })
    child.on('error', (error) => {
      if (!isCurrent(child)) return
      if (!facts.ready && source.enabled) void recover(child, 'spawn_error', errorClass(error))
      else fail(`本地 Agent 启动失败：${codeOf(error) ?? '请检查脚本运行环境'}`)
    })
    child.on('exit', (exitCode, signal) => {
      if (isCurrent(child)) void takeExit(child, { exitCode, signal })
    })
  }

  function receive(child: ChildProcess, message: MessageFromWorker): void {
    switch (message.type) {
      case 'ready':
        if (message.error) void recover(child, 'ready_with_error')
        else becomeReady(message.model)
        break
      case 'fatal':
        if (!facts.ready && source.version !== 'bundled') void recover(child, 'fatal_before_ready')
        else fail(message.message)
        break
      case 'agent-telemetry':
        void answer(message.id, relayTrace(message))
        break
      case 'browser-request':
        void answer(message.id, duties.runCommand(message))
        break
      case 'reply':
        calls.settle(message)
        break
      default:
        if (message.type === 'stopped') forgetStop(message.taskId)
        duties.takeReport(message)
    }
  }

  function becomeReady(name: string): void {
    clearTimeout(bootTimer)
    source.confirmBoot()
    readyAt = Date.now()
    Object.assign(facts, { ready: true, agentError: null, model: name || facts.model })
    // Stops that an earlier worker took with it.
    for (const task of state.tasks.values()) confirmStop(task)
    duties.drainQueue()
    publish()
  }

  async function answer(id: string, outcome: Promise<unknown>): Promise<void> {
    const result = await outcome.then(
      (value) => ({ result: value }),
      (error: unknown) => ({ error: error instanceof Error ? error.message : String(error) }),
    )
    post({ type: 'browser-result', id, ...result })
  }

  async function takeExit(child: ChildProcess, detail: object): Promise<void> {
    const wasReady = facts.ready
    crashes = wasReady && Date.now() - readyAt < STEADY_MS ? crashes + 1 : 0
    if (wasReady && crashes < MOST_CRASHES) {
      await recover(child, 'exit_after_ready', detail)
      return
    }
    loseRuns(EXITED)
    if (!wasReady && source.enabled) {
      await recover(child, 'exit_before_ready', detail)
      return
    }
    clearTimeout(bootTimer)
    fail(EXITED)
    reportFailure('exit_after_ready', detail)
    source.rollback()
  }

  /** A worker that reported a fault, and counts as not ready since, may still have had some. */
  function loseRuns(reason: string): void {
    for (const taskId of stops.keys()) forgetStop(taskId)
    duties.abandonRuns(reason)
    calls.failAll(reason)
  }

  function forgetStop(taskId: string): void {
    clearTimeout(stops.get(taskId))
    stops.delete(taskId)
  }

  /** Until a stop is confirmed its task takes nothing new: a worker that hangs must not keep it. */
  function awaitStop(taskId: string): void {
    const child = worker
    if (!child || stops.has(taskId)) return
    stops.set(taskId, setTimeout(() => void replaceHung(child), STOP_MS).unref())
  }

  async function replaceHung(child: ChildProcess): Promise<void> {
    if (switching || !isCurrent(child)) return
    switching = true
    reportFailure('stop_timeout')
    try {
      await replace(child, HUNG)
    } finally {
      switching = false
    }
  }

  /** The one way on from an agent that did not come up, or has ended: that one may be started once more. */
  async function recover(child: ChildProcess, reason: string, detail: object = {}): Promise<void> {
    if (switching || !isCurrent(child)) return
    clearTimeout(bootTimer)
    reportFailure(reason, detail)
    switching = true
    const wasReady = facts.ready
    try {
      if (!source.rollback() && !wasReady) fail(NOT_STARTED)
      else if (source.shellVersion === parts.shellVersion) {
        await replace(child, wasReady ? GONE : EXITED)
      } else {
        retiring.add(child)
        // One that hangs would outlive this client.
        await endProcess(child)
        if (!state.closing) parts.relaunch()
      }
    } catch {
      fail(NOT_STARTED)
    } finally {
      switching = false
    }
  }

  async function replace(child: ChildProcess, reason = EXITED): Promise<void> {
    facts.ready = false
    retiring.add(child)
    loseRuns(reason)
    publish()
    await endProcess(child)
    if (!state.closing) await boot()
  }

  /** Switches to a downloaded agent before the first run of this launch. */
  async function activateIdle(): Promise<void> {
    const child = worker
    const isIdle = facts.ready && !used && !switching && parts.busyTasks() === 0
    if (!child || !isIdle || !isCurrent(child) || !source.enabled) return
    switching = true
    facts.ready = false
    try {
      const isChosen = source.activatePending(parts.shellVersion)
      // Nobody else replaces a worker that ended meanwhile.
      if (isChosen || hasEnded(child)) await replace(child)
      else facts.ready = isCurrent(child)
    } finally {
      switching = false
    }
  }

  return {
    start({ carryOut, ...runs }: AgentDuties): Promise<void> {
      const runCommand = createCommandQueue(carryOut)
      duties = { ...runs, runCommand, takeReport: createReports({ ...runs, state, publish }) }
      return boot()
    },
    activateIdle,
    /** Whether a run can be handed over. */
    isReady: () => facts.ready && facts.agentError === null,
    /** Lost without a worker. */
    send(message: MessageToWorker): void {
      if (post(message) && message.type === 'stop') awaitStop(message.taskId)
    },
    call: calls.call,
    markUsed: () => void (used = true),
    showModel(name: string) {
      if (facts.model === name) return
      facts.model = name
      publish()
    },
    async close(): Promise<void> {
      clearTimeout(bootTimer)
      if (worker) await endProcess(worker)
    },
  }
}
export type Agent = ReturnType<typeof createAgent>

interface Duties extends Omit<AgentDuties, 'carryOut'> {
  runCommand: ReturnType<typeof createCommandQueue>
  takeReport: ReturnType<typeof createReports>
}

const codeOf = (error: Error) => (error as NodeJS.ErrnoException).code
