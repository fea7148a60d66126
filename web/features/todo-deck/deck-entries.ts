import { isDesktopTaskOutsideShell, urlHost } from '@/web/features/tasks'
import {
  attentionKey,
  attentionKinds,
  attentionLabel,
  type DeckItem,
  deckItemAction,
  deckItemKey,
  deckItemSubtitle,
  deckItemTime,
  deckItemTitle,
  type EmailItem,
  type ReportItem,
  smsCodeAttention,
  sortAttentionTasks,
  type TaskAttentionKind,
  taskDeckItemKey,
} from '@/web/features/todos'
import { smsCodePhase } from '@/web/model/applications/code-prompts'
import type { ApplicationTask } from '@/web/model/applications/task'

export interface TaskEntry {
  key: string
  kind: TaskAttentionKind
  task: ApplicationTask
}
export type ItemEntry = DeckItem & { key: string }
/** One thing that waits for the user. */
export type DeckEntry = TaskEntry | ItemEntry

export const isTaskEntry = (entry: DeckEntry): entry is TaskEntry => 'task' in entry

export interface WaitingTasks {
  tasks: readonly ApplicationTask[]
  /** Ids of the tasks that the deck is to offer. */
  queue: readonly string[]
  now: number
  /** The task whose page is open. */
  shownTaskId: string | null
  handledKeys: ReadonlySet<string>
  handledTaskIds: ReadonlySet<string>
}

/** Its code has yet to reach the user. */
function comesLater(task: ApplicationTask, now: number): boolean {
  const sms = smsCodeAttention(task)
  return sms !== null && smsCodePhase(sms, now).phase === 'waiting'
}

/** The most urgent first. */
export function listTaskEntries(waiting: WaitingTasks): TaskEntry[] {
  const { tasks, queue, now, shownTaskId, handledKeys, handledTaskIds } = waiting
  const queued = new Set(queue)
  return sortAttentionTasks(
    tasks.filter((task) => queued.has(task.id) && !comesLater(task, now)),
    now,
  )
    .filter(({ task, kind }) => task.id !== shownTaskId || attentionKinds[kind].popsUp)
    .filter(({ task }) => attentionKey(task) !== null || !handledTaskIds.has(task.id))
    .map(({ task, kind }) => ({ key: taskDeckItemKey(task, kind), kind, task }))
    .filter(({ key }) => !handledKeys.has(key))
}

const toEntry = (item: DeckItem): ItemEntry => ({ ...item, key: deckItemKey(item) })

/** The oldest first. */
export const listReportEntries = (items: readonly ReportItem[]): ItemEntry[] =>
  items.toSorted((a, b) => Date.parse(deckItemTime(a)) - Date.parse(deckItemTime(b))).map(toEntry)

export const listEmailEntries = (rows: readonly EmailItem['row'][]): ItemEntry[] =>
  rows.map((row) => toEntry({ kind: 'email_apply', row }))

/** What was put off comes last, in the order in which it was put off. */
export function putOffLast(entries: DeckEntry[], skipped: readonly string[]): DeckEntry[] {
  const place = ({ key }: DeckEntry) => skipped.indexOf(key)
  return entries.toSorted((a, b) => place(a) - place(b))
}

export interface EntryTexts {
  title: string
  subtitle: string | null
  /** What is to be done. */
  label: string
}

export function entryTexts(entry: DeckEntry): EntryTexts {
  if (!isTaskEntry(entry)) {
    const [title, subtitle, label] = [deckItemTitle, deckItemSubtitle, deckItemAction].map((tell) =>
      tell(entry),
    )
    return { title: title ?? '', subtitle: subtitle ?? null, label: label ?? '' }
  }
  const { task, kind } = entry
  return {
    title: task.company || urlHost(task.url) || '新投递',
    subtitle: task.jobPosition || '未识别岗位',
    label: isDesktopTaskOutsideShell(task) ? '去桌面客户端处理' : attentionLabel(task, kind),
  }
}

/** Since when it waits, where that is known. */
export const entryTime = (entry: DeckEntry): string | undefined =>
  isTaskEntry(entry) ? entry.task.attention?.createdAt : deckItemTime(entry)

/** Stays the same object as long as nothing about the entry has changed. */
export function recordOf(entry: DeckEntry): object | string {
  if (isTaskEntry(entry)) return entry.task
  return entry.kind === 'report' ? entry.key : entry.row
}
