import { type ClientState, type DesktopTask, hasAsked, queueTask } from '@/src/main/tasks'

/** The user has done the press that its agent had left to them: the agent takes up its work by itself. */
export function createGoOn({ state, drainQueue }: { state: ClientState; drainQueue: () => void }) {
  const isFree = (task: DesktopTask) =>
    task.epoch === null &&
    task.pending.length === 0 &&
    ['idle', 'needs_user'].includes(task.status) &&
    !task.submissionConfirmation &&
    !task.pendingSubmission &&
    !hasAsked(task)

  return function goOn(taskId: string, caption: string): void {
    const task = state.tasks.get(taskId)
    if (!task || !isFree(task)) return
    const text = `我已点击网页上的「${caption}」，请接着填写。`
    task.pending = [{ text, messageId: null, userMessage: false }]
    queueTask(task)
    drainQueue()
  }
}
