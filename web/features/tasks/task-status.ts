import type {
  ApplicationTask,
  PendingSubmission,
  QueueReason,
  TaskClosedReason,
  TaskStatus,
} from '@/web/model/applications/task'
import { toast } from '@/web/ui/toast'

/** How a task's state is shown, everywhere the same: `UiStatus` and `UiItemCard` take these words. */
export interface StatusStyle {
  label: string
  /** Of the task's card. */
  card: 'normal' | 'danger' | 'warning' | 'quiet'
  /** Of badge, dot and accents. */
  tone: 'neutral' | 'accent' | 'success' | 'warning' | 'danger' | 'sky'
  /** The dot beats: something happens, or the user is waited for. */
  beats: boolean
  /** The card shows that somebody is at work. */
  pulse: boolean
}

const still = { card: 'normal', beats: false, pulse: false } as const

export const taskStatusStyles: Record<TaskStatus, StatusStyle> = {
  QUEUED: { ...still, label: '排队中', tone: 'sky' },
  RUNNING: { ...still, label: '执行中', tone: 'accent', beats: true, pulse: true },
  IDLE: { ...still, label: '待你处理', tone: 'danger', card: 'danger', beats: true },
  SUCCEEDED: { ...still, label: '投递成功', tone: 'success' },
  CLOSED: { ...still, label: '已关闭', tone: 'neutral', card: 'quiet' },
}

const pendingSubmissionStyle: StatusStyle = {
  ...still,
  label: '待你完成投递',
  tone: 'warning',
  card: 'warning',
}

export const closedReasonLabels: Record<TaskClosedReason, string> = {
  user: '你关闭了任务',
  error: '发生了不可恢复的错误',
  browser_expired: '云端浏览器已过期',
}

/** A status outside the table, such as a placeholder's, is shown as it is called. */
export function taskStatusStyle(status: string | null | undefined): StatusStyle {
  const known = Object.entries(taskStatusStyles).find(([name]) => name === status)?.[1]
  return known ?? { ...taskStatusStyles.CLOSED, label: status || '未知' }
}

type Submission = Pick<ApplicationTask, 'status' | 'pendingSubmission'>

/** The last step that the user has to do by hand; counts only while the task waits. */
export const pendingSubmissionOf = (task: Submission): PendingSubmission | null =>
  task.status === 'IDLE' ? task.pendingSubmission : null

export const taskDisplayStyle = (task: Submission): StatusStyle =>
  pendingSubmissionOf(task) ? pendingSubmissionStyle : taskStatusStyle(task.status)

export const manualActionLabel = (kind: PendingSubmission['kind']): string =>
  kind === 'captcha' ? '去完成验证' : '去手动投递'

export const isTaskWaiting = ({ status }: { status: string }): boolean => status === 'IDLE'

export const isTerminalTaskStatus = (status: string | null | undefined): boolean =>
  status === 'SUCCEEDED' || status === 'CLOSED'

export function closedReasonText({
  closedReason,
  error,
}: Pick<ApplicationTask, 'closedReason' | 'error'>): string {
  const label = closedReason ? closedReasonLabels[closedReason] : undefined
  if (label && error && closedReason !== 'user') return `${label}：${error}`
  return label || error || '任务已关闭'
}

export function urlHost(url: string | null | undefined): string {
  if (!url) return ''
  return URL.canParse(url) ? new URL(url).host : url
}

export const taskTitle = ({
  company,
  jobPosition,
  url,
}: Pick<ApplicationTask, 'company' | 'jobPosition' | 'url'>): string =>
  [company, jobPosition].filter(Boolean).join(' - ') || urlHost(url) || '新投递'

export const queueNoticeText = (reason: Exclude<QueueReason, 'capacity'>): string =>
  reason === 'busy'
    ? '任务已保存。当前使用人数较多，有空闲名额后会按顺序自动开始；排队期间不创建浏览器。'
    : '任务已保存，前面还有等待中的任务。有空闲名额后会按顺序自动开始。'

/** One notice for all tasks that were queued; none where the user's own limit is the reason. */
export function announceQueuedTasks(
  tasks: readonly Pick<ApplicationTask, 'status' | 'queueReason'>[],
): void {
  const reasons = tasks.filter(({ status }) => status === 'QUEUED').map((task) => task.queueReason)
  if (reasons.length === 0 || reasons.includes('capacity')) return
  const reason = reasons.includes('busy') ? 'busy' : 'earlier'
  toast.info('任务已加入等待队列', { description: queueNoticeText(reason) })
}
