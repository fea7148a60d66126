import { z } from 'zod'
import type { ApplyTaskTab } from '@/web/features/tasks'
import {
  type EmailDraft,
  type EmailDraftStatus,
  isLockedDraft,
  splitRecipients,
} from '@/web/model/applications/email-application'

const EmailLinkJobStatus = z.enum(['waiting_mailbox', 'queued', 'generating', 'failed'])
export type EmailLinkJobStatus = z.infer<typeof EmailLinkJobStatus>

/** A pasted link that an e-mail is to be written for. */
export const EmailLinkJob = z.object({
  id: z.string(),
  profileId: z.number(),
  url: z.string(),
  /** Of the link's recognition. */
  taskId: z.string(),
  title: z.string(),
  status: EmailLinkJobStatus,
  error: z.string(),
  createdAt: z.string(),
})
export type EmailLinkJob = z.infer<typeof EmailLinkJob>

interface Look {
  tab: Exclude<ApplyTaskTab, 'all' | 'queued'>
  badge: string
  tone: 'action' | 'running' | 'success' | 'warning' | 'closed'
  /** One line on what happens, or what is to be done. */
  detail: string
}

/** An application by e-mail as lists and to-dos show it. */
export type EmailTodoRow = Look & {
  key: string
  title: string
  error: string
  createdAt: string
  /** To be shown. */
  time: string
  /** Written for a pasted link since the page was loaded. */
  fresh: boolean
} & ({ source: 'link'; job: EmailLinkJob } | { source: 'draft'; draft: EmailDraft })

const needsAction = { tab: 'needs_action', tone: 'action' } as const
const isAtWork = { tab: 'ongoing', tone: 'running' } as const

const linkLooks: Record<EmailLinkJobStatus, Look> = {
  waiting_mailbox: {
    ...needsAction,
    badge: '待绑定邮箱',
    detail: '绑定发件邮箱后，AI 自动写投递邮件',
  },
  queued: { ...isAtWork, badge: '写邮件中', detail: '马上开始写投递邮件' },
  generating: { ...isAtWork, badge: '写邮件中', detail: 'AI 正在写投递邮件…' },
  failed: { ...needsAction, badge: '没写成', detail: '邮件没写成，可以重试或移除' },
}

const draftLooks: Record<EmailDraftStatus, Look> = {
  DRAFT: { ...needsAction, badge: '待发送', detail: 'AI 已写好，预览后发送' },
  SENDING: { ...isAtWork, badge: '发送中', detail: '正在发送' },
  SENT: { tab: 'completed', tone: 'success', badge: '已发送', detail: '已发送' },
  FAILED: { ...needsAction, badge: '发送失败', detail: '没发出去，可以修改后重新发送' },
  UNKNOWN: {
    tab: 'completed',
    tone: 'warning',
    badge: '结果待确认',
    detail: '请到发件箱确认是否已发出，不要重复发送',
  },
  CLOSED: {
    tab: 'closed',
    tone: 'closed',
    badge: '已关闭',
    detail: '你关闭了这封邮件，不会发送',
  },
}
const bounced: Look = { ...needsAction, badge: '被退信', detail: '对方退信了，改好后重新发送' }

export function emailLinkJobRow(job: EmailLinkJob): EmailTodoRow {
  const { id, title, error, createdAt } = job
  const key = `link:${id}`
  const look = linkLooks[job.status]
  return {
    source: 'link',
    job,
    key,
    title,
    error,
    createdAt,
    time: createdAt,
    fresh: false,
    ...look,
  }
}

function arrivalOf({ recipients, rejected }: EmailDraft): string {
  if (rejected.length === 0) return `已发送到 ${recipients}`
  const reached = splitRecipients(recipients).filter((address) => !rejected.includes(address))
  return `已发送到 ${reached.join(', ')}，未送达 ${rejected.join(', ')}`
}

export function emailDraftRow(draft: EmailDraft, fresh = false): EmailTodoRow {
  const { id, status, companyName, jobTitle, subject, sourceTitle, createdAt } = draft
  const look = status === 'FAILED' && draft.bouncedAt ? bounced : draftLooks[status]
  const name = [companyName, jobTitle].filter(Boolean).join(' - ')
  const isSent = status === 'SENT' && draft.recipients !== ''
  return {
    source: 'draft',
    draft,
    key: `draft:${id}`,
    title: name || subject || sourceTitle || '投递邮件',
    ...look,
    detail: isSent ? arrivalOf(draft) : look.detail,
    error: status === 'CLOSED' ? '' : draft.error,
    createdAt,
    time: draft.sentAt ?? createdAt,
    fresh,
  }
}

/** Whether the user may select and close it. */
export const isEmailRowActionable = (row: EmailTodoRow): boolean =>
  row.source === 'link' ? row.job.status !== 'generating' : !isLockedDraft(row.draft)

export const emailRowProfileId = (row: EmailTodoRow): number =>
  row.source === 'link' ? row.job.profileId : row.draft.profileId

const timeOf = ({ createdAt }: { createdAt: string | Date }) => new Date(createdAt).getTime() || 0
const newestFirst = (a: EmailTodoRow, b: EmailTodoRow) => timeOf(b) - timeOf(a)

/** Links first, then what is written; of each the newest first. */
export const sortEmailRows = (rows: readonly EmailTodoRow[]): EmailTodoRow[] =>
  rows.toSorted(
    (a, b) => Number(b.source === 'link') - Number(a.source === 'link') || newestFirst(a, b),
  )

/** What waits for the user, of all profiles. */
export const buildEmailTodoRows = (
  jobs: readonly EmailLinkJob[],
  drafts: readonly EmailDraft[],
): EmailTodoRow[] =>
  [...jobs.map(emailLinkJobRow), ...drafts.map((draft) => emailDraftRow(draft))]
    .filter(({ tab }) => tab === 'needs_action')
    .toSorted(newestFirst)

export const filterEmailRowsByTab = (
  rows: readonly EmailTodoRow[],
  tab: ApplyTaskTab,
): EmailTodoRow[] => rows.filter((row) => tab === 'all' || row.tab === tab)

type TabCounts = Record<ApplyTaskTab, number>

export function countEmailRowsByTab(rows: readonly EmailTodoRow[]): TabCounts {
  const counts = {
    all: rows.length,
    queued: 0,
    needs_action: 0,
    ongoing: 0,
    completed: 0,
    closed: 0,
  }
  for (const { tab } of rows) counts[tab]++
  return counts
}

export const applyMethodOptions = [
  { value: 'all', label: '全部方式' },
  { value: 'web', label: '网申填写' },
  { value: 'email', label: '邮件投递' },
] as const
export type ApplyMethodFilter = (typeof applyMethodOptions)[number]['value']

export const isApplyMethodFilter = (key: unknown): key is ApplyMethodFilter =>
  applyMethodOptions.some(({ value }) => value === key)

export function combineTabCounts(
  method: ApplyMethodFilter,
  web: TabCounts,
  email: TabCounts,
): TabCounts {
  const sums = Object.keys(web).map((key) => {
    const tab = key as ApplyTaskTab
    return [tab, (method === 'email' ? 0 : web[tab]) + (method === 'web' ? 0 : email[tab])]
  })
  return Object.fromEntries(sums) as TabCounts
}

export type ApplicationEntry<Task> =
  | { kind: 'web'; key: string; task: Task }
  | { kind: 'email'; key: string; row: EmailTodoRow }

/** Both lists come newest first, and so does the one that they make. */
export function mergeTasksAndEmailRows<Task extends { id: string; createdAt: string | Date }>(
  tasks: readonly Task[],
  rows: readonly EmailTodoRow[],
): ApplicationEntry<Task>[] {
  const entries: ApplicationEntry<Task>[] = []
  let next = 0
  for (const task of tasks) {
    for (; next < rows.length && timeOf(rows[next]!) > timeOf(task); next++) {
      entries.push(emailEntry(rows[next]!))
    }
    entries.push({ kind: 'web', key: `task:${task.id}`, task })
  }
  return [...entries, ...rows.slice(next).map(emailEntry)]
}

const emailEntry = (row: EmailTodoRow) => ({ kind: 'email', key: row.key, row }) as const

/** "2 个网申任务和 3 封邮件投递" */
export function pendingCountText(tasks: number, emails: number): string {
  const taskText = `${tasks} 个网申任务`
  const emailText = `${emails} 封邮件投递`
  if (tasks === 0) return emailText
  return emails === 0 ? taskText : `${taskText}和 ${emailText}`
}
