import {
  acceptDelta,
  acceptMessage,
  type ClientState,
  confirmStop,
  type DesktopTask,
} from '@/src/main/tasks'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'

type Report<Type> = Extract<MessageFromWorker, { type: Type }>
export type TaskReport = Report<
  'stopped' | 'chat-message' | 'chat-delta' | 'trace' | 'result' | 'error'
>

export interface ReportParts {
  state: ClientState
  endRun: (task: DesktopTask, end: Report<'result' | 'error'>) => void
  drainQueue: () => void
  publish: () => void
}

/** Writes down what the worker tells of a task. */
export function createReports({ state, endRun, drainQueue, publish }: ReportParts) {
  function take(task: DesktopTask, report: Exclude<TaskReport, Report<'stopped'>>): void {
    switch (report.type) {
      case 'chat-message':
        acceptMessage(task, report.message)
        break
      case 'chat-delta':
        acceptDelta(task, report.delta)
        break
      case 'trace':
        if (task.status === 'running') task.trace = report.name
        break
      default:
        endRun(task, report)
    }
  }

  return function takeReport(report: TaskReport): void {
    const task = state.tasks.get(report.taskId)
    if (!task) return
    if (report.type === 'stopped') {
      confirmStop(task)
      // The task that ended may have held others back.
      drainQueue()
    } else if (report.epoch === task.epoch) take(task, report)
    else return
    publish()
  }
}
