import type { EmailTodoRow } from '@/web/features/email-applications'

/** A report that waits to be fitted to the user. */
export interface ReportItem {
  kind: 'report'
  reportId: string
  company: string | null
  position: string | null
  since: string
}
export interface EmailItem {
  kind: 'email_apply'
  row: EmailTodoRow
}
/** A to-do of the deck that no application task stands behind. */
export type DeckItem = EmailItem | ReportItem

export function emailTodoAction(row: EmailTodoRow): { label: string; button: string } {
  if (row.source === 'link') {
    return row.job.status === 'waiting_mailbox'
      ? { label: '绑定发件邮箱', button: '去绑定' }
      : { label: '邮件没写成', button: '去看看' }
  }
  if (row.draft.status !== 'FAILED') return { label: '预览后发送', button: '去发送' }
  const label = row.draft.bouncedAt ? '被退信，改好重发' : '没发出去，改好重发'
  return { label, button: '去修改' }
}

export const deckItemKey = (item: DeckItem): string =>
  item.kind === 'report' ? `report:${item.reportId}` : `email_apply:${item.row.key}`

export const deckItemTime = (item: DeckItem): string =>
  item.kind === 'report' ? item.since : item.row.time

export const deckItemTitle = (item: DeckItem): string =>
  item.kind === 'report' ? item.company || item.position || '面经报告' : item.row.title

export function deckItemSubtitle(item: DeckItem): string | null {
  if (item.kind === 'email_apply') return `邮件投递 · ${item.row.badge}`
  return item.company ? item.position : null
}

export const deckItemAction = (item: DeckItem): string =>
  item.kind === 'report' ? '补全简历' : emailTodoAction(item.row).label

const joined = (names?: readonly string[] | null) => names?.join('、') || null

export const reportTargetNames = (report: {
  companies?: readonly string[] | null
  positions?: readonly string[] | null
}) => ({ company: joined(report.companies), position: joined(report.positions) })

const SHOWN_KEY = 'vandu:todo-deck:shown'
type ShownStorage = Pick<Storage, 'getItem' | 'setItem'> | null | undefined

/** Keys of the to-dos that this browser tab has already offered, the oldest first. */
export function getShownItems(storage: ShownStorage): string[] {
  try {
    const stored: unknown = JSON.parse(storage?.getItem(SHOWN_KEY) ?? '[]')
    const isText = (key: unknown) => typeof key === 'string'
    return Array.isArray(stored) ? stored.filter(isText) : []
  } catch {
    return []
  }
}

export function saveShownItems(storage: ShownStorage, keys: readonly string[]): void {
  try {
    storage?.setItem(SHOWN_KEY, JSON.stringify(keys))
  } catch {
    // A full or forbidden storage only means that a to-do may be offered again.
  }
}

export const rememberShownItem = (keys: readonly string[], key: string, limit = 200): string[] =>
  keys.includes(key) ? [...keys] : [...keys, key].slice(-limit)
