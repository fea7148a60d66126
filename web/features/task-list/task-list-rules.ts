import {
  type ApplicationEntry,
  type EmailTodoRow,
  mergeTasksAndEmailRows,
} from '@/web/features/email-applications'
import { markdownToPlainText } from '@/web/features/replies'
import {
  type ApplyTaskTab,
  closedReasonText,
  isDesktopTask,
  isTerminalTaskStatus,
  pendingSubmissionOf,
  type TaskPlaceholder,
} from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'

export type ListedTask = ApplicationTask | TaskPlaceholder

/** From the click that starts it until the server has it. */
export const isPlaceholder = (task: ListedTask): task is TaskPlaceholder =>
  task.status === 'CREATING'

export const canBeClosed = (task: ListedTask): task is ApplicationTask =>
  !isPlaceholder(task) && !isTerminalTaskStatus(task.status)

/** When something last happened in it. A new name counts as nothing. */
export const lastActiveAt = (task: ListedTask): Date =>
  isPlaceholder(task) ? task.createdAt : (task.lastMessageAt ?? task.updatedAt)

/** "6 天", "3 小时", "12 分钟" */
export function taskDuration(start: Date, end: Date): string {
  const minutes = Math.round((end.getTime() - start.getTime()) / 60_000)
  if (minutes < 1) return '不到 1 分钟'
  if (minutes < 60) return `${minutes} 分钟`
  const hours = Math.round(minutes / 60)
  return hours < 24 ? `${hours} 小时` : `${Math.round(hours / 24)} 天`
}

const queueTexts = { busy: '等待空闲资源', earlier: '等待前序任务', capacity: '等待任务名额' }

/**
 * What happens with the task, or what it waits for. `isElsewhere`: in another computer's client;
 * `place`: in the queue, from 1.
 */
export function taskActivity(task: ListedTask, isElsewhere: boolean, place = 0): string {
  if (isPlaceholder(task)) return '正在创建任务…'
  const { status, queueReason, lastMessagePreview, createdAt } = task
  if (status === 'CLOSED') return closedReasonText(task)
  if (status === 'SUCCEEDED') {
    const duration = `用时 ${taskDuration(createdAt, lastActiveAt(task))}`
    return [task.submissionNote, duration].filter(Boolean).join(' · ')
  }
  if (status === 'QUEUED') {
    return [place && `第 ${place} 个开始`, queueTexts[queueReason ?? 'capacity']]
      .filter(Boolean)
      .join(' · ')
  }
  if (status === 'IDLE' && isElsewhere) return '请到桌面客户端处理'
  const last = pendingSubmissionOf(task)
  if (last) {
    const step = last.kind === 'captcha' ? '请完成最后的验证码' : '请在官网点击最终投递按钮'
    return `尚未投递成功 · ${step} · ${last.instructions}`
  }
  if (lastMessagePreview) return markdownToPlainText(lastMessagePreview)
  if (status === 'RUNNING') return '正在自动填写中…'
  const isFilledIn = task.submissionConfirmation?.status === 'pending'
  return task.attention?.action || (isFilledIn ? '请核对后确认投递' : '岚舟 AI 已停下，待你处理')
}

/** It ended otherwise than its user wanted. */
export const hasFailed = (task: ListedTask): boolean =>
  !isPlaceholder(task) && task.status === 'CLOSED' && (task.closedReason ?? 'user') !== 'user'

/** What waits for the user comes first, and of that what only misses the last press. */
const waitingFirst = (tasks: readonly ListedTask[]): ApplicationTask[] =>
  tasks
    .filter((task): task is ApplicationTask => task.status === 'IDLE')
    .toSorted((a, b) => Number(!a.pendingSubmission) - Number(!b.pendingSubmission))

export interface ListSection {
  name: 'pinned' | 'list'
  title: string
  entries: ApplicationEntry<ListedTask>[]
}

const startOf = ({ createdAt }: { createdAt: string | Date }) => new Date(createdAt).getTime()

/** Who waits in the queue, by the order in which they will start. */
export const queueOf = (tasks: readonly ListedTask[]): ApplicationTask[] =>
  tasks
    .filter((task): task is ApplicationTask => task.status === 'QUEUED' && !isDesktopTask(task))
    .toReversed()

/** Under `all`, what waits for the user stands above the rest. Whatever happens, rows keep their order. */
export function listSections(
  tab: ApplyTaskTab,
  tasks: readonly ListedTask[],
  emails: readonly EmailTodoRow[],
): ListSection[] {
  const isPinned = ({ tab: own }: EmailTodoRow) => tab === 'all' && own === 'needs_action'
  const waiting = tab === 'all' ? waitingFirst(tasks) : []
  const waitingIds = new Set(waiting.map(({ id }) => id))
  const pinned = [
    ...mergeTasksAndEmailRows<ListedTask>(waiting, []),
    ...mergeTasksAndEmailRows<ListedTask>([], emails.filter(isPinned)),
  ]
  const others = mergeTasksAndEmailRows(
    tasks.filter(({ id }) => !waitingIds.has(id)),
    emails.filter((row) => !isPinned(row)).toSorted((a, b) => startOf(b) - startOf(a)),
  )
  return [
    { name: 'pinned' as const, title: '待你处理', entries: pinned },
    { name: 'list' as const, title: '其他投递', entries: others },
  ].filter(({ entries }) => entries.length > 0)
}

/** The first rows of all sections together, with how many each one has. */
export function firstRows(sections: readonly ListSection[], most: number) {
  let left = most
  return sections.map(({ entries, ...section }) => {
    const drawn = entries.slice(0, left)
    left -= drawn.length
    return { ...section, count: entries.length, entries: drawn }
  })
}

export const taskAddress = (id: string, listSource: string | undefined) => ({
  name: 'apply-detail',
  params: { id },
  query: { source: 'task_list', ...(listSource && { listSource }) },
})

export const emptyMethodTexts = { web: '暂无网申填写的投递', email: '暂无邮件投递' }

export const taskListTabs = [
  { value: 'all', label: '全部', empty: '粘贴网申或招聘公告链接，开始第一个投递' },
  { value: 'queued', label: '排队中', empty: '暂无排队任务' },
  { value: 'needs_action', label: '待你处理', empty: '暂无待你处理的投递' },
  { value: 'ongoing', label: '进行中', empty: '没有进行中的投递' },
  { value: 'completed', label: '已完成', empty: '还没有已完成的投递' },
  { value: 'closed', label: '已关闭', empty: '没有已关闭的投递' },
] as const satisfies readonly { value: ApplyTaskTab; label: string; empty: string }[]
