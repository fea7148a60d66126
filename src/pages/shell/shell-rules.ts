import type { ShellFrame, TaskEntry } from '@/web/model/client/desktop-state'
import type { DesktopTaskStatus, TaskBucket } from '@/web/model/client/desktop-task'
import type { Tone } from '@/web/ui/marks'

export const BUCKETS: Record<TaskBucket, { title: string; tone: Tone }> = {
  attention: { title: '待你处理', tone: 'danger' },
  queue: { title: '投递队列', tone: 'accent' },
  finished: { title: '已结束', tone: 'neutral' },
}

const statusTexts: Record<DesktopTaskStatus, string> = {
  idle: '就绪',
  running: '执行中',
  queued: '排队中',
  needs_user: '待你处理',
  stopped: '已暂停',
  error: '失败 · 可继续',
  interrupted: '本轮未完成',
  completed: '已完成',
  closed: '已结束',
}

type Status = Pick<TaskEntry, 'status' | 'waitingLabel'>

export const statusText = ({ status, waitingLabel }: Status): string =>
  (status === 'needs_user' && waitingLabel) || statusTexts[status]

export function statusTone({ status }: Pick<Status, 'status'>): Tone {
  if (status === 'running') return 'accent'
  return status === 'needs_user' ? 'danger' : 'neutral'
}

/** What the window's larger part shows. */
export type Place = 'workspace' | 'settings' | 'overview' | 'task'

export function placeOf({ mode, preferences }: Pick<ShellFrame, 'mode' | 'preferences'>): Place {
  if (mode === 'workbench') return 'workspace'
  if (preferences.section === 'settings') return 'settings'
  const isList = preferences.assistantTab === 'applications' && !preferences.applicationDetail
  return isList ? 'overview' : 'task'
}

export const conversationsOf = ({ tasks }: Pick<ShellFrame, 'tasks'>): TaskEntry[] =>
  tasks
    .filter(({ kind, archived }) => kind === 'conversation' && !archived)
    .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))

export const applicationsOf = ({ tasks }: Pick<ShellFrame, 'tasks'>): TaskEntry[] =>
  tasks.filter(({ kind }) => kind === 'application')

/** The newest word on a task; its address while there is none. */
export const newsOf = ({ attention, trace, url }: TaskEntry): string => attention || trace || url

export const isFound = ({ title, url, attention }: TaskEntry, search: string): boolean =>
  [title, url, attention].join(' ').toLowerCase().includes(search.trim().toLowerCase())

export const dayText = (time: string): string =>
  new Date(time).toLocaleDateString('zh-CN', { month: 'numeric', day: 'numeric' })
