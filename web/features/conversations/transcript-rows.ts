import { type ChatItem, type ChatItemGroup, groupChatItems, type TextItem } from './chat-items'
import { chatItemStartTime } from './process-summary'

/** A block of the transcript with what its neighbours say about it. */
export interface TranscriptRow {
  id: string
  group: ChatItemGroup
  /** The block under way. */
  running: boolean
  /** Opens a run of the assistant's replies. */
  showAuthor: boolean
  /** Epoch milliseconds of the request before and the reply after a stretch of work. */
  startedAt?: number
  endedAt?: number
}

const spokenText = (group: ChatItemGroup | undefined): TextItem | null =>
  group?.kind === 'message' && group.item.kind === 'text' && group.item.content.text.trim()
    ? group.item
    : null

const textTime = (group: ChatItemGroup | undefined, role: TextItem['role']) =>
  group?.kind === 'message' && group.item.kind === 'text' && group.item.role === role
    ? chatItemStartTime(group.item).getTime()
    : undefined

/** The last stretch of work, unless the assistant has spoken since. */
function runningGroup(groups: readonly ChatItemGroup[]): ChatItemGroup | undefined {
  const last = groups.findLast(
    (group) => group.kind === 'process' || spokenText(group)?.role === 'assistant',
  )
  return last?.kind === 'process' ? last : undefined
}

export function transcriptRows(
  items: readonly ChatItem[],
  running: boolean,
  replay: boolean,
): TranscriptRow[] {
  const groups = groupChatItems(items, replay)
  const underWay = running ? runningGroup(groups) : undefined
  let speaker: TextItem['role'] | null = null
  return groups.map((group, i) => {
    const { id } = group
    if (group.kind === 'process') {
      const startedAt = textTime(groups[i - 1], 'user')
      const endedAt = textTime(groups[i + 1], 'assistant')
      const times = { ...(startedAt && { startedAt }), ...(endedAt && { endedAt }) }
      return { id, group, running: group === underWay, showAuthor: false, ...times }
    }
    const role = spokenText(group)?.role
    const showAuthor = role === 'assistant' && speaker !== 'assistant'
    if (group.item.kind === 'system') speaker = null
    else speaker = role ?? speaker
    return { id, group, running: false, showAuthor }
  })
}

function isSameItem(a: ChatItem, b: ChatItem): boolean {
  if (a.kind !== 'tool' || b.kind !== 'tool') {
    return a.kind !== 'tool' && b.kind !== 'tool' && a.message === b.message
  }
  const isSameStep = a.call === b.call && a.result === b.result
  return isSameStep && JSON.stringify(a.question) === JSON.stringify(b.question)
}

const itemsOf = (group: ChatItemGroup) => (group.kind === 'process' ? group.items : [group.item])

function isSameRow(a: TranscriptRow, b: TranscriptRow): boolean {
  const items = itemsOf(b.group)
  const before = itemsOf(a.group)
  return (
    a.group.kind === b.group.kind &&
    a.running === b.running &&
    a.showAuthor === b.showAuthor &&
    a.startedAt === b.startedAt &&
    a.endedAt === b.endedAt &&
    before.length === items.length &&
    items.every((item, i) => isSameItem(before[i]!, item))
  )
}

/** Rows that say the same stay the same objects, so that only what changed is drawn anew. */
export function keepSameRows(
  before: readonly TranscriptRow[] | undefined,
  rows: TranscriptRow[],
): TranscriptRow[] {
  if (!before) return rows
  const known = new Map(before.map((row) => [row.id, row]))
  return rows.map((row) => {
    const old = known.get(row.id)
    return old && isSameRow(old, row) ? old : row
  })
}

/** Pixels a block will take, roughly, before it is drawn. */
export function roughHeight({ group }: TranscriptRow): number {
  if (group.kind === 'process' || group.item.kind !== 'text') return 36
  const { text } = group.item.content
  return 44 + 24 * Math.min(200, Math.ceil(text.length / 40) + text.split('\n\n').length)
}
