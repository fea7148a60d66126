import { z } from 'zod'
import {
  type AgendaEntry,
  buildAgendaEntries,
  findEventConflicts,
  localDateKey,
  localDateTimeValue,
  type SavedPosition,
} from '@/web/features/positions'
import { type PositionEvent, PositionEventForm } from '@/web/model/applications/position-event'
import { numberText } from '@/web/model/field-types'

/** The event form as it is typed. */
export const EventFields = PositionEventForm.extend({
  positionId: z.string().min(1, '请选择关联岗位').transform(Number),
  durationMinutes: numberText(PositionEventForm.shape.durationMinutes),
})

export interface EventFields {
  positionId: string
  kind: PositionEvent['kind']
  title: string
  /** Local date and time, as the input holds it. */
  startsAt: string
  durationMinutes: string
  location: string
  meetingUrl: string
  note: string
}

export const eventFieldsOf = (event: PositionEvent): EventFields => ({
  positionId: String(event.positionId),
  kind: event.kind,
  title: event.title,
  startsAt: localDateTimeValue(event.startsAt.getTime()),
  durationMinutes: String(event.durationMinutes),
  location: event.location ?? '',
  meetingUrl: event.meetingUrl ?? '',
  note: event.note ?? '',
})

const HOUR = 60 * 60_000

/** Nine in the morning, or the next full hour once that is over. */
function firstStart(day: string, now: number): string {
  const morning = `${day}T09:00`
  const isOver = day === localDateKey(now) && new Date(morning).getTime() <= now
  return isOver ? localDateTimeValue(Math.ceil((now + 1) / HOUR) * HOUR) : morning
}

/** `day`: YYYY-MM-DD; today when none was chosen. */
export const newEventFields = (
  now: number,
  day = localDateKey(now),
  positionId?: number,
): EventFields => ({
  positionId: positionId === undefined ? '' : String(positionId),
  kind: 'INTERVIEW',
  title: '',
  startsAt: firstStart(day, now),
  durationMinutes: '60',
  location: '',
  meetingUrl: '',
  note: '',
})

/** What the event would take the time of, were it saved as typed. */
export function conflictsOf(
  { positionId, kind, startsAt, durationMinutes }: EventFields,
  edited: PositionEvent | undefined,
  positions: readonly SavedPosition[],
  events: readonly PositionEvent[],
): readonly AgendaEntry[] {
  const time = new Date(startsAt)
  if (!positionId || Number.isNaN(time.getTime())) return []
  const now = new Date()
  const candidate: PositionEvent = {
    id: edited?.id ?? -1,
    positionId: Number(positionId),
    kind,
    title: '',
    startsAt: time,
    durationMinutes: Number(durationMinutes) || 0,
    location: null,
    meetingUrl: null,
    note: null,
    completedAt: edited?.completedAt ?? null,
    createdAt: now,
    updatedAt: now,
  }
  const others = events.filter(({ id }) => id !== candidate.id)
  const agenda = buildAgendaEntries(positions, [...others, candidate])
  return findEventConflicts(agenda).get(`event-${candidate.id}`) ?? []
}
