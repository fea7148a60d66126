import { type ChatItem, workLabel } from '@/web/features/conversations'
import { attentionResumeText } from '@/web/model/attention'
import type { ChatState } from '@/web/model/desktop-state'
import { attentionActionKind, buildWaitingHint, type WaitingHint } from '@/web/model/waiting-hint'
import type { DesktopChatTask } from './desktop-chat-state'

type Task = DesktopChatTask | null | undefined

const statusLabels: Partial<Record<DesktopChatTask['status'], string>> = {
  running: '岚舟 AI 执行中',
  queued: '排队中',
  idle: '已暂停，等待继续',
  stopped: '已暂停',
  closed: '已结束',
  completed: '已完成',
  error: '需要检查',
  interrupted: '运行已中断',
}

export function applicationStatusLabel({
  status,
  waitingLabel,
}: DesktopChatTask['applicationTasks'][number]): string {
  if (status === 'needs_user') return waitingLabel || '需要你处理'
  return statusLabels[status] ?? status
}

export const hasEnded = (task: Task): boolean =>
  task?.status === 'closed' || task?.status === 'completed'

/** An application that can still ask for something. */
const openApplication = (task: Task) =>
  task?.kind === 'application' && !hasEnded(task) ? task : null

export const shownConfirmation = (task: Task) =>
  openApplication(task)?.submissionConfirmation ?? null

export interface ShownHint extends WaitingHint {
  /** The button reports the step as done; otherwise it leads to the text field. */
  isManual: boolean
}

export function waitingHintOf(task: Task): ShownHint | null {
  const application = openApplication(task)
  if (!application || application.inFlight || application.submissionConfirmation) return null
  const { status, todo, pendingSubmission } = application
  // It is done, and its agent waits for others: pressed once more, it would be told twice.
  if (status === 'queued') return null
  if (!todo && !pendingSubmission) return null
  if (!pendingSubmission && todo?.action === attentionResumeText) {
    const hint = buildWaitingHint('interrupted')
    return { ...hint, body: hint.panelBody, isManual: true }
  }
  const kind = pendingSubmission ? 'manual' : attentionActionKind(todo)
  const isPress = !pendingSubmission && /^(自行)?点击/.test(todo?.action ?? '')
  return {
    ...buildWaitingHint(kind, todo, pendingSubmission),
    ...(isPress && { body: AFTER_PRESS }),
    isManual: kind === 'manual',
  }
}

/** The client's agent hears of such a press by itself. */
const AFTER_PRESS = '点击后，助手会在下一页接着填写。它没有继续时，点下面的按钮。'

interface Activity {
  state: ChatState | null
  sending: boolean
  uploading: boolean
  lastItem: ChatItem | undefined
}

export function activityLabel({ state, sending, uploading, lastItem }: Activity): string {
  const task = state?.task
  if (hasEnded(task)) return '任务已结束，对话记录已保留'
  if (uploading) return '上传简历中…'
  if (sending) return '正在发送…'
  if (!state?.ready) return state?.agentError || '助手正在启动…'
  if (state.agentError) return state.agentError
  if (task?.stopping) return '正在停止…'
  if (task?.inFlight) return workLabel(lastItem)
  return task?.status === 'queued' ? '正在准备投递…' : '告诉我你的求职需求'
}
