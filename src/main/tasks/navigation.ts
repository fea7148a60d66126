import { SectionKey } from '@/web/model/client/desktop-preferences'
import type { DesktopTaskStatus, TaskBucket, WaitingReason } from '@/web/model/client/desktop-task'
import { type Section, SECTIONS } from '@/web/model/client/sections'
import { finishedTask } from './application-state'
import type { DesktopTask } from './desktop-task'

export const WAITING_LABELS: Readonly<Record<WaitingReason, string>> = Object.freeze({
  login: '待验证',
  captcha: '待验证',
  upload: '待补材料',
  missing_info: '待回答',
  confirm_submission: '待确认提交',
  manual_control: '待你操作',
})

export function waitingLabel(reason: WaitingReason | null): string {
  return reason ? WAITING_LABELS[reason] : '待你操作'
}

const buckets: Record<DesktopTaskStatus, TaskBucket> = {
  idle: 'queue',
  queued: 'queue',
  running: 'queue',
  needs_user: 'attention',
  stopped: 'attention',
  error: 'attention',
  interrupted: 'attention',
  completed: 'finished',
  closed: 'finished',
}

export function taskBucket(task: Pick<DesktopTask, 'archived' | 'status'>): TaskBucket {
  return finishedTask(task) ? 'finished' : buckets[task.status]
}

export const TITLE_LENGTH = 24

export function taskTitle(task: Pick<DesktopTask, 'title' | 'messages'>, address = ''): string {
  if (task.title) return task.title
  const asked = task.messages.find(({ role }) => role === 'user')?.text.trim()
  if (asked) return asked.slice(0, TITLE_LENGTH)
  if (!URL.canParse(address)) return '新对话'
  const { hostname } = new URL(address)
  return hostname === '127.0.0.1' ? '本地填写体验' : hostname.replace(/^www\./, '') || '新对话'
}

/** Null for the section that the workbench does not have. */
export function sectionRoute(section: string, origin: string, subpage?: string): string | null {
  const key = SectionKey.safeParse(section).data
  if (!key) throw new Error('页面不存在')
  const { route, pages = {} }: Section = SECTIONS[key]
  if (route === null) return null
  const path = subpage && Object.hasOwn(pages, subpage) ? pages[subpage]! : route
  return new URL(path, origin).href
}

/** The section that a page of the workbench belongs to. */
export function sectionAt(address: string): SectionKey | undefined {
  const path = URL.canParse(address) ? new URL(address).pathname : (address.split('?')[0] ?? '')
  return SectionKey.options.find((key) => {
    const { route } = SECTIONS[key]
    return route !== null && (path === route || path.startsWith(`${route}/`))
  })
}

const counted = (count: number | null) =>
  count !== null && Number.isInteger(count) && count > 0 ? count : 0

/** The workbench counts every waiting task of the account, so the larger count holds both. */
export function nativeBadgeCount(workbenchCount: number | null, localCount: number): number {
  return Math.max(counted(workbenchCount), counted(localCount))
}
