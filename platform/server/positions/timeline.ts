import { pageOf } from '@/platform/server/http/page-of'
import type { ServerParts } from '@/platform/server/parts'
import type { Kept } from '@/platform/server/store'
import { findSubStatus, type PositionSubStatus } from '@/web/model/applications/position-stage'
import type {
  PositionTimelineEntry,
  PositionTimelineQuery,
} from '@/web/model/applications/position-timeline'
import type { positionKinds } from './kinds'

export type StoredPosition = Kept<(typeof positionKinds)['positions']['schema']>
type StoredEntry = Kept<(typeof positionKinds)['positionTimeline']['schema']>
type Parts = Pick<ServerParts, 'store' | 'clock'>
type TrackingParts = Parts & Pick<ServerParts, 'state'>

type Entry = Pick<PositionTimelineEntry, 'kind' | 'title'> &
  Partial<Pick<PositionTimelineEntry, 'detail' | 'eventId' | 'occurredAt' | 'source'>>

/** Leaves an entry on the position's timeline: something has happened to it. */
export function noteOnTimeline({ store, clock }: Parts, position: StoredPosition, entry: Entry) {
  const now = new Date(clock.now())
  store.positions.change(position, { updatedAt: now })
  return store.positionTimeline.put({
    uid: position.uid,
    positionId: position.id,
    status: position.status,
    subStatus: position.subStatus,
    eventId: null,
    detail: null,
    source: 'manual',
    occurredAt: now,
    createdAt: now,
    ...entry,
  })
}

type Tracked = Pick<StoredPosition, 'title' | 'companyName'> & Partial<StoredPosition>

/** The last minute in which a job of the job hall can be applied for; a request doesn't bring it along. */
export function deadlineOf({ state }: Pick<ServerParts, 'state'>, jobId?: number | null) {
  const [day] = /^\d{4}-\d\d-\d\d/.exec(state.jobs.get(jobId ?? 0)?.deadline?.deadline ?? '') ?? []
  return day ? new Date(`${day}T23:59:00+08:00`) : null
}

/** Adds a job to the account's board. */
export function trackPosition(
  parts: TrackingParts,
  uid: number,
  known: Tracked,
  source: PositionTimelineEntry['source'] = 'manual',
): StoredPosition {
  const now = new Date(parts.clock.now())
  const times = { createdAt: now, updatedAt: now }
  const position = parts.store.positions.put({
    uid,
    subStatus: 'SAVED',
    source: 'manual',
    deadlineAt: deadlineOf(parts, known.jobId),
    ...times,
    ...known,
  })
  noteOnTimeline(parts, position, { kind: 'CREATED', title: '加入求职进度', source })
  return position
}

/** Moves a position over the board; why it ended follows from where it went. */
export function movePosition(
  parts: Parts,
  position: StoredPosition,
  subStatus: PositionSubStatus,
  source = 'manual',
): StoredPosition {
  if (subStatus === position.subStatus) return position
  const { stage: status, label, closedReason = null } = findSubStatus(subStatus)
  const updatedAt = new Date(parts.clock.now())
  const moved = parts.store.positions.change(position, {
    status,
    subStatus,
    closedReason,
    updatedAt,
  })
  const detail = `之前是「${findSubStatus(position.subStatus).label}」`
  noteOnTimeline(parts, moved, { kind: 'STATUS', title: `更新为「${label}」`, detail, source })
  return moved
}

/** An application has been sent. A position that has got further keeps its stage. */
export function moveToApplied(
  parts: Parts,
  { uid, positionId }: { uid: number; positionId?: number | null | undefined },
): void {
  const position = parts.store.positions.find(positionId ?? 0)
  if (position?.uid === uid && position.status === 'SCREENED') {
    movePosition(parts, position, 'APPLIED', 'system')
  }
}

export const withNames = (
  entry: StoredEntry,
  { companyName, title }: StoredPosition,
): PositionTimelineEntry => ({ ...entry, companyName, positionTitle: title })

/** Newest first, of the positions that are in the stage asked for. */
export function readTimeline({ store }: Parts, uid: number, query: PositionTimelineQuery) {
  const { positionId, status } = query
  const positions = new Map(
    store.positions
      .of(uid)
      .filter((position) => !status || position.status === status)
      .filter(({ id }) => !positionId || id === positionId)
      .map((position) => [position.id, position]),
  )
  const sought = query.query?.toLowerCase() ?? ''
  const isSought = (texts: (string | null | undefined)[]) =>
    texts.some((text) => text?.toLowerCase().includes(sought))
  const entries = store.positionTimeline
    .of(uid)
    .flatMap((entry) => {
      const position = positions.get(entry.positionId)
      if (!position) return []
      // The board finds a position by the same texts.
      const { companyName, title, requirement, city, note } = position
      const texts = [companyName, title, requirement, city, note, entry.title, entry.detail]
      return isSought(texts) ? [withNames(entry, position)] : []
    })
    .toSorted((a, b) => b.occurredAt.getTime() - a.occurredAt.getTime() || b.id - a.id)
  return pageOf(entries, query)
}
