import { buildReviewTimeline, valueInRange } from '@/web/features/conversations'
import { truncateText } from '@/web/model/agents/message-texts'
import type { TaskMessage } from '@/web/model/applications/task-message'
import type { TaskUserAction } from '@/web/model/browsers/replay'
import {
  type ReplayActionEvent,
  replayActionLabel,
  type TimedEvent,
} from '@/web/model/browsers/replay-actions'

const LONGEST_DETAIL = 60

export type Actor = ReplayActionEvent['actor']
const actorNames: Record<Actor, string> = { user: '用户', agent: '岚舟 AI' }

/** From the first to the last event that can be played, in epoch milliseconds. */
export interface ReplaySpan {
  start: number | null
  end: number | null
}

export const spanOf = (events: readonly TimedEvent[]): ReplaySpan => ({
  start: events[0]?.timestamp ?? null,
  end: events.at(-1)?.timestamp ?? null,
})

export const durationOf = ({ start, end }: ReplaySpan): number =>
  start === null || end === null ? 0 : Math.max(0, end - start)

export const isWithin = (time: number, { start, end }: ReplaySpan): boolean =>
  valueInRange(time, start, end) !== null

/** How far along the span a time lies; null when the span has no length. */
function percentAt(time: number, span: ReplaySpan): number | null {
  const duration = durationOf(span)
  if (span.start === null || duration === 0) return null
  return Math.min(100, Math.max(0, ((time - span.start) / duration) * 100))
}

/** A point of a track that leads to its moment. */
export interface TrackMark<Source> {
  key: string
  percent: number
  actor: Actor
  title: string
  hasFailed: boolean
  source: Source
}

const marksOf = <Source>(
  sources: readonly Source[],
  span: ReplaySpan,
  look: (source: Source) => Omit<TrackMark<Source>, 'percent' | 'source'> & { timestamp: number },
): TrackMark<Source>[] =>
  sources.flatMap((source) => {
    const { timestamp, ...mark } = look(source)
    const percent = percentAt(timestamp, span)
    return percent === null ? [] : [{ ...mark, percent, source }]
  })

/** In percent: what lies closer together covers each other. */
const SMALLEST_GAP = 0.3

/** Of the marks of one kind that cover each other, the first. */
export function thinOut<Source>(marks: readonly TrackMark<Source>[]): TrackMark<Source>[] {
  const last = new Map<string, number>()
  return marks.filter(({ actor, hasFailed, percent }) => {
    const kind = `${actor} ${hasFailed}`
    if (percent - (last.get(kind) ?? -Infinity) < SMALLEST_GAP) return false
    last.set(kind, percent)
    return true
  })
}

/** What was done in the browser: where it began, and where it failed. */
export const actionMarks = (actions: readonly ReplayActionEvent[], span: ReplaySpan) =>
  marksOf(
    actions.filter(({ phase }) => phase !== 'success'),
    span,
    ({ id, phase, actor, action, timestamp }) => {
      const hasFailed = phase === 'error'
      const words = [actorNames[actor], replayActionLabel(action), hasFailed ? '失败' : '']
      const title = words.filter(Boolean).join(' · ')
      return { key: `${id}:${phase}`, actor, title, hasFailed, timestamp }
    },
  )

const titleOf = ({ title, detail }: { title: string; detail: string }) =>
  `${title}：${truncateText(detail, LONGEST_DETAIL)}`

export const messageMarks = (messages: readonly TaskMessage[], span: ReplaySpan) =>
  marksOf(
    buildReviewTimeline(messages).filter(({ timestamp }) => isWithin(timestamp, span)),
    span,
    (entry) => ({
      key: entry.id,
      actor: entry.actor,
      title: titleOf(entry),
      hasFailed: false,
      timestamp: entry.timestamp,
    }),
  )

/** One thing the user did, in the conversation, in the browser or in a dialog. */
export interface UserOperation {
  id: string
  timestamp: number
  title: string
  source: 'message' | 'browser_action' | 'dialog_action'
  message?: TaskMessage
  /** There is a recording of the moment. */
  isReachable: boolean
}

export function userOperations(
  messages: readonly TaskMessage[],
  actions: readonly ReplayActionEvent[],
  activities: readonly TaskUserAction[],
  span: ReplaySpan,
): UserOperation[] {
  const own = actions.filter(({ actor }) => actor === 'user')
  const begun = new Set(own.filter(({ phase }) => phase === 'start').map(({ id }) => id))
  const operations: Omit<UserOperation, 'isReachable'>[] = [
    ...buildReviewTimeline(messages)
      .filter(({ actor }) => actor === 'user')
      .map((entry) => {
        const { id, timestamp, message } = entry
        return { id, timestamp, title: titleOf(entry), source: 'message' as const, message }
      }),
    ...own
      .filter(({ id, phase }) => phase === 'start' || !begun.has(id))
      .map(({ id, phase, action, timestamp }) => ({
        id: `action:${id}:${phase}`,
        timestamp,
        title: `浏览器${replayActionLabel(action)}${phase === 'error' ? '（失败）' : ''}`,
        source: 'browser_action' as const,
      })),
    ...activities.map(({ id, timestamp, label }) => ({
      id: `activity:${id}`,
      timestamp,
      title: label,
      source: 'dialog_action' as const,
    })),
  ]
  return operations
    .map((one) => ({ ...one, isReachable: isWithin(one.timestamp, span) }))
    .toSorted((a, b) => a.timestamp - b.timestamp)
}

/** The nearest ones with a recording, before and after the chosen one. */
export function neighboursOf(operations: readonly UserOperation[], chosenId: string | null) {
  const at = operations.findIndex(({ id }) => id === chosenId)
  const before = operations.slice(0, Math.max(0, at))
  return {
    previous: before.findLast(({ isReachable }) => isReachable) ?? null,
    next: operations.slice(at + 1).find(({ isReachable }) => isReachable) ?? null,
  }
}
