import type { EmailLinkItem } from '@/web/features/email-applications'
import type { LinkRoute } from '@/web/model/applications/link-route'
import type { BatchCreateTasksResult } from '@/web/model/applications/task-requests'
import { shortLinkText } from './pasted-links'

/** One pasted link, and what is known of the way to apply. */
export interface LinkRow extends LinkRoute {
  /** When the page first asked about it. */
  startedAt: number
}

export const resolvingLinkRow = (url: string, startedAt: number): LinkRow => ({
  url,
  state: 'resolving',
  taskId: null,
  method: null,
  applyUrl: null,
  emails: [],
  emailSubject: '',
  title: '',
  employer: '',
  jobTitles: [],
  deadline: null,
  reason: '',
  startedAt,
})

export const directWebLinkRow = (url: string, startedAt: number): LinkRow => ({
  ...resolvingLinkRow(url, startedAt),
  state: 'resolved',
  method: 'web',
  applyUrl: url,
})

export const failedLinkRow = (row: LinkRow, reason: string): LinkRow => ({
  ...row,
  state: 'resolved',
  method: 'failed',
  reason,
})

export const groupLinkRows = (rows: readonly LinkRow[]) => ({
  web: rows.filter(({ method }) => method === 'web'),
  email: rows.filter(({ method }) => method === 'email'),
  failed: rows.filter(({ method }) => method === 'failed'),
  resolving: rows.filter(({ state }) => state === 'resolving'),
})

export interface WebLaunchItem {
  /** As it was pasted, and stands in the box. */
  url: string
  applyUrl: string
}

export const webLaunchItems = (rows: readonly LinkRow[]): WebLaunchItem[] =>
  groupLinkRows(rows).web.flatMap(({ url, applyUrl }) => (applyUrl ? [{ url, applyUrl }] : []))

export const emailLinkItems = (rows: readonly LinkRow[]): EmailLinkItem[] =>
  groupLinkRows(rows).email.flatMap(({ url, taskId, title, employer }) =>
    taskId ? [{ url, taskId, title: title || employer || shortLinkText(url) }] : [],
  )

/** What can be started of the pasted links, by the way to apply. */
export interface LaunchItems {
  web: WebLaunchItem[]
  email: EmailLinkItem[]
}

/** Two announcements can lead to the same entry. */
export const launchedAddresses = (items: readonly WebLaunchItem[]): string[] => [
  ...new Set(items.map(({ applyUrl }) => applyUrl)),
]

type BatchOutcome = Pick<BatchCreateTasksResult, 'tasks' | 'rejected' | 'blocked'>

/**
 * What a batch has started. A refusal may not name its link: then only those links count as started
 * that a task was made for.
 */
export function startedItems(
  items: readonly WebLaunchItem[],
  { tasks, rejected = [], blocked }: BatchOutcome,
): WebLaunchItem[] {
  const refused = [...rejected, ...blocked].map(({ url }) => url)
  const isNamed = refused.every(Boolean)
  const made = tasks.map(({ url }) => url)
  return items.filter(({ applyUrl }) =>
    isNamed ? !refused.includes(applyUrl) : made.includes(applyUrl),
  )
}

export function linkRecognitionSummary(rows: readonly LinkRow[]): string {
  const { web, email, failed, resolving } = groupLinkRows(rows)
  const parts = [
    web.length > 0 && `网申 ${web.length} 个`,
    email.length > 0 && `邮件投递 ${email.length} 个`,
    resolving.length > 0 && `正在识别 ${resolving.length} 个（公告首次识别约 1 分钟）`,
    failed.length > 0 && `识别不出 ${failed.length} 个`,
  ]
  return `已识别 ${rows.length} 个链接：${parts.filter(Boolean).join(' · ')}`
}

export function submitButtonLabel(rows: readonly LinkRow[]): string {
  const items = webLaunchItems(rows)
  const emails = emailLinkItems(rows).length
  if (items.length + emails === rows.length) {
    if (emails > 0) return 'AI一键投递'
    return items.length > 1 ? 'AI批量网申' : 'AI一键网申'
  }
  const count = launchedAddresses(items).length + emails
  return count > 0 ? `AI投递 ${count} 个` : 'AI一键投递'
}
