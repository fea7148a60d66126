import type { ChatItem } from '@/web/features/conversations'
import { queueNoticeText, taskStatusStyle, toolActivityLabel } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import type { WaitingHint } from '@/web/model/applications/waiting-hint'

type Status = ApplicationTask['status']

export function composerPlaceholder(status: Status, hint: WaitingHint | null): string {
  if (status === 'RUNNING') return '补充要求，或告诉我需要调整的地方…'
  return hint?.placeholder ?? '回复助手，继续投递…'
}

export function activityLabel(
  status: Status,
  sending: boolean,
  lastItem: ChatItem | undefined,
): string {
  if (sending) return '正在发送…'
  if (status !== 'RUNNING') return taskStatusStyle(status).label
  const isUnderWay = lastItem?.kind === 'tool' && !lastItem.result
  return isUnderWay ? `${toolActivityLabel(lastItem)}…` : '正在处理任务…'
}

const notBegun = { title: '开始这次投递', description: '告诉助手你的要求，在这里查看进展。' }
const emptyTexts: Partial<Record<Status, typeof notBegun>> = {
  QUEUED: { title: '任务已加入等待队列', description: '有空闲名额后会自动开始。' },
  RUNNING: {
    title: '正在准备投递',
    description: '助手会在这里汇报进展，你也可以随时补充要求。',
  },
  SUCCEEDED: { title: '任务已结束', description: '本任务暂无对话记录。' },
  CLOSED: { title: '任务已结束', description: '本任务暂无对话记录。' },
}

/** What stands in place of a conversation that has not begun. */
export function emptyText({
  status,
  queueReason,
}: Pick<ApplicationTask, 'status' | 'queueReason'>) {
  const { title, description } = emptyTexts[status] ?? notBegun
  if (status !== 'QUEUED') return { title, description }
  const isOwnLimit = !queueReason || queueReason === 'capacity'
  const why = isOwnLimit ? description : queueNoticeText(queueReason)
  return { title, description: `${why}无需保持此页面打开，可返回任务列表查看进度。` }
}

/** The last question before a task is closed. */
export function closeQuestion({
  status,
  serviceCompletedAt,
}: Pick<ApplicationTask, 'status' | 'serviceCompletedAt'>) {
  if (status === 'QUEUED') {
    return {
      title: '取消排队',
      confirmText: '取消排队',
      message: '取消后任务会从等待队列移除，本任务尚未开始。确定取消排队？',
    }
  }
  return {
    title: '关闭任务',
    confirmText: '确定关闭',
    message: serviceCompletedAt
      ? '这份申请还没投出去。关闭会释放云端浏览器，任务不可再继续。确定关闭？'
      : '关闭后会释放云端浏览器，任务不可再继续；确定关闭？',
  }
}
