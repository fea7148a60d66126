import { formatClockTime } from '@/web/core/format-time'
import type { PositionEvent, PositionEventKind } from '@/web/model/applications/position-event'
import type { SavedPosition } from './position-api'
import { DAY, daysBetween, formatShortDay, timeOrZero } from './progress-dates'

/** A line of the calendar: something planned, or the last day to apply. */
export interface AgendaEntry {
  key: string
  position: SavedPosition
  /** A deadline has none. */
  event?: PositionEvent
  title: string
  /** Epoch milliseconds. */
  startsAt: number
  endsAt: number
  kind: PositionEventKind | 'DEADLINE'
  completed: boolean
  /** The position has ended. */
  closed: boolean
}

export interface NextMilestone {
  kind: 'deadline' | 'event'
  label: string
  tone: 'past' | 'urgent' | 'soon' | 'normal'
  time: number
}

const MINUTE = 60_000
const STALE_AFTER = 7 * DAY

export const isPending = ({ completed, closed }: AgendaEntry): boolean => !completed && !closed

function eventEntry(position: SavedPosition, event: PositionEvent): AgendaEntry {
  const startsAt = event.startsAt.getTime()
  return {
    key: `event-${event.id}`,
    position,
    event,
    title: event.title,
    startsAt,
    endsAt: startsAt + event.durationMinutes * MINUTE,
    kind: event.kind,
    completed: event.completedAt !== null,
    closed: position.status === 'CLOSED',
  }
}

/** Only what is still to be applied to has a deadline. */
function deadlineEntry(position: SavedPosition): AgendaEntry[] {
  const time = timeOrZero(position.deadlineAt)
  if (position.status !== 'SCREENED' || !time) return []
  return [
    {
      key: `deadline-${position.id}`,
      position,
      title: '网申截止',
      startsAt: time,
      endsAt: time,
      kind: 'DEADLINE',
      completed: false,
      closed: false,
    },
  ]
}

export function buildAgendaEntries(
  positions: readonly SavedPosition[],
  events: readonly PositionEvent[],
): AgendaEntry[] {
  const byId = new Map(positions.map((position) => [position.id, position]))
  const planned = events.flatMap((event) => {
    const position = byId.get(event.positionId)
    return position ? [eventEntry(position, event)] : []
  })
  return [...planned, ...positions.flatMap(deadlineEntry)].toSorted(
    (a, b) => a.startsAt - b.startsAt || (a.key < b.key ? -1 : 1),
  )
}

export type Conflicts = ReadonlyMap<string, readonly AgendaEntry[]>

/** Interviews and tests that take each other's time, by the key of each. */
export function findEventConflicts(entries: readonly AgendaEntry[]): Conflicts {
  const conflicts = new Map<string, AgendaEntry[]>()
  const note = (entry: AgendaEntry, other: AgendaEntry) =>
    conflicts.set(entry.key, [...(conflicts.get(entry.key) ?? []), other])
  const binding = entries.filter(
    (entry) => isPending(entry) && (entry.kind === 'INTERVIEW' || entry.kind === 'TEST'),
  )
  binding.forEach((entry, index) => {
    for (const later of binding.slice(index + 1)) {
      // The agenda is in order: what follows starts later still.
      if (later.startsAt >= entry.endsAt) break
      note(entry, later)
      note(later, entry)
    }
  })
  return conflicts
}

export const conflictText = (entries: readonly AgendaEntry[]): string =>
  entries.map(({ position, title }) => `${position.companyName} · ${title}`).join('、')

function whenText(time: number, now: number): string {
  const days = daysBetween(time, now)
  return days === 0 ? '今天' : days === 1 ? '明天' : formatShortDay(time)
}

function milestoneOf({ event, title, startsAt, endsAt }: AgendaEntry, now: number): NextMilestone {
  const kind = event ? 'event' : 'deadline'
  const base = { kind, time: startsAt } as const
  const days = daysBetween(startsAt, now)
  if (endsAt < now) {
    const label = event ? `${title} · 已过，记得更新进展` : '网申已截止'
    return { ...base, tone: 'past', label }
  }
  const tone = days <= (event ? 1 : 3) ? 'urgent' : days <= 7 ? 'soon' : 'normal'
  const when = whenText(startsAt, now)
  if (event) return { ...base, tone, label: `${title} · ${when} ${formatClockTime(startsAt)}` }
  return { ...base, tone, label: days <= 1 ? `${when}截止` : `${when} 截止 · 还剩 ${days} 天` }
}

/** What the user has to think of next: the first thing ahead, else the last one behind. */
export function nextMilestone(
  position: SavedPosition,
  now: number = Date.now(),
  events: readonly PositionEvent[] = [],
): NextMilestone | undefined {
  if (position.status === 'CLOSED') return undefined
  const open = buildAgendaEntries([position], events).filter(isPending)
  const next = open.find(({ endsAt }) => endsAt >= now) ?? open.at(-1)
  return next && milestoneOf(next, now)
}

export const isSoon = (milestone: NextMilestone | undefined): boolean =>
  milestone?.tone === 'urgent' || milestone?.tone === 'soon'

/** When anything about it was changed last. */
export const changedAt = ({ updatedAt, createdAt }: SavedPosition): number =>
  timeOrZero(updatedAt ?? createdAt)

/** Sent, and silent for a week. */
export function isStalePosition(position: SavedPosition, now: number): boolean {
  const changed = changedAt(position)
  return position.status === 'APPLIED' && changed > 0 && now - changed >= STALE_AFTER
}
