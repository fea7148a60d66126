import { addMessage, type DesktopTask, settleStreaming } from '@/src/main/tasks'

/** Ends a task's run in an error, with what was written so far kept. */
export function noteFailure(task: DesktopTask, text: string): void {
  settleStreaming(task)
  task.status = 'error'
  task.trace = ''
  task.browserMode = 'human'
  addMessage(task, 'system', text, { content: { type: 'status', status: 'CLOSED', reason: text } })
}
