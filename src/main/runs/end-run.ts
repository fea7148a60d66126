import type { ServerCopies } from '@/src/main/account'
import {
  addMessage,
  type ClientState,
  completeTask,
  currentTask,
  type DesktopTask,
  endTurn,
  failTurn,
  settleTurn,
  type TaskTab,
  taskTab,
} from '@/src/main/tasks'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'
import type { JsonObject } from '@/web/model/field-types'
import type { TaskControls } from './leases'
import { restReporter } from './report-rest'

type Report<Type> = Extract<MessageFromWorker, { type: Type }>
export type RunEnd = Report<'result'> | Report<'error'>

/** What else follows a run where the client has it. */
export interface RunWitnesses {
  recorder?: {
    flush(task: DesktopTask): void
    /** Settles when the task's page may be closed. */
    finish(task: DesktopTask): Promise<void>
    /** Puts a step of the agent among what is recorded. */
    mark(task: DesktopTask, marker: JsonObject): void
  }
  logins?: { push(task: DesktopTask, tab: TaskTab): Promise<unknown> }
  notify?: (task: DesktopTask, text: string) => void
  agentFailed?: () => void
}

export interface EndRunParts {
  state: ClientState
  leases: TaskControls
  copies: Pick<ServerCopies, 'tell'>
  /** Takes a sent application to the user's progress board. */
  recordSucceeded: (task: DesktopTask, submittedUrl: string, note: string) => Promise<void>
  witnesses: RunWitnesses
  drainQueue: () => void
  shown: { layout(): void; publish(): void; clearPreview(): void }
  track: (event: string, details: object) => void
}

/** How a task goes on when its agent's turn is over. */
export function createEndRun(parts: EndRunParts) {
  const { state, leases, copies, witnesses, shown } = parts

  async function recordSuccess(task: DesktopTask, url: string, note: string): Promise<void> {
    try {
      await parts.recordSucceeded(task, url, note)
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error)
      task.attention = `投递已成功，线上记录没能更新：${text}`
      shown.publish()
    }
  }

  function complete(task: DesktopTask, { submittedUrl, note }: Submission): void {
    completeTask(task, submittedUrl)
    void recordSuccess(task, submittedUrl, note)
    void witnesses.recorder?.finish(task)
    parts.track('desktop_application_succeeded', { taskId: task.id })
    witnesses.notify?.(task, '投递成功')
  }

  function takeResult(task: DesktopTask, result: Report<'result'>): void {
    const { text, attention, submission, endReason } = result
    const isSaid = task.messages.some(
      (message) =>
        message.role === 'assistant' && message.epoch === task.epoch && message.text === text,
    )
    if (text.trim() && !isSaid) addMessage(task, 'assistant', text, { epoch: task.epoch })
    if (submission) complete(task, submission)
    else settleTurn(task, { attention, endReason })
  }

  function release(task: DesktopTask): void {
    leases.stop(task.id)
    endTurn(task)
  }

  function notify(task: DesktopTask): void {
    const { status, attention } = task
    if (status === 'needs_user') witnesses.notify?.(task, attention ?? '任务需要你处理')
    if (status === 'error' || status === 'interrupted') {
      witnesses.notify?.(task, '任务需要你检查')
    }
  }

  function witnessEnd(task: DesktopTask): void {
    if (task.kind !== 'application') return
    witnesses.recorder?.flush(task)
    const tab = taskTab(state, task)
    // What goes wrong there concerns no run.
    if (tab) void witnesses.logins?.push(task, tab).catch(() => {})
  }

  function endRun(task: DesktopTask, end: RunEnd): void {
    const reportRest = restReporter(copies, task)
    if (end.type === 'result') takeResult(task, end)
    else {
      failTurn(task, end.message)
      witnesses.agentFailed?.()
    }
    release(task)
    reportRest({ error: end.type === 'error' ? end.message : null })
    witnessEnd(task)
    if (currentTask(state) === task) shown.clearPreview()
    notify(task)
    parts.drainQueue()
    shown.layout()
  }

  /** The agent is gone, and with it every run; what it wrote stays. */
  function abandonRuns(reason: string): void {
    const running = [...state.tasks.values()].filter(({ epoch }) => epoch !== null)
    for (const task of running) {
      const reportRest = restReporter(copies, task)
      failTurn(task, reason)
      release(task)
      reportRest({ error: reason })
      witnessEnd(task)
    }
    leases.stop()
    shown.layout()
  }

  return { endRun, abandonRuns }
}

type Submission = NonNullable<Report<'result'>['submission']>
