import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { type PositionEvent, PositionEventKind } from '@/web/model/applications/position-event'
import { positionEventCalls } from '@/web/model/calls/positions'
import { preparationCalls } from '@/web/model/calls/preparations'
import { DateTime } from '@/web/model/field-types'
import { PreparationPack } from '@/web/model/interviews/interview-preparation'
import { tool, type ToolParts } from './tool'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const PAGE = 30
const USUAL_MINUTES = 60

const Id = z.coerce.number().int().min(1)
const OfEvent = z.object({ eventId: Id })
const Details = z.object({
  kind: PositionEventKind.optional(),
  title: z.string().optional(),
  startAt: DateTime.optional(),
  endAt: DateTime.optional(),
  location: z.string().nullish(),
  meetingUrl: z.string().nullish(),
  note: z.string().nullish(),
})
type Details = z.infer<typeof Details>

const endOf = ({ startsAt, durationMinutes }: PositionEvent) =>
  startsAt.getTime() + durationMinutes * MINUTE
const overlap = (a: PositionEvent, b: PositionEvent) =>
  a.id !== b.id && a.startsAt.getTime() < endOf(b) && b.startsAt.getTime() < endOf(a)

function describe({ store, uid }: ToolParts, event: PositionEvent) {
  const position = store.positions.find(event.positionId)
  const others = store.positionEvents.of(uid).filter(({ completedAt }) => !completedAt)
  const conflicts = event.completedAt ? [] : others.filter((other) => overlap(event, other))
  return {
    ...event,
    endsAt: new Date(endOf(event)),
    company: position?.companyName,
    position: position?.title,
    conflicts: conflicts.map(({ id, title, startsAt }) => ({ eventId: id, title, startsAt })),
  }
}

/** What the agent has said, over what is known. */
function formOf(known: Omit<PositionEvent, 'id' | 'positionId'> | null, given: Details) {
  const startsAt = given.startAt ?? known?.startsAt
  if (!startsAt) throw new Refusal(422, '请提供开始时间 startAt')
  const said = given.endAt && Math.round((given.endAt.getTime() - startsAt.getTime()) / MINUTE)
  return {
    kind: given.kind ?? known?.kind ?? 'OTHER',
    title: given.title ?? known?.title ?? '',
    startsAt,
    durationMinutes: said ?? known?.durationMinutes ?? USUAL_MINUTES,
    location: given.location ?? known?.location ?? null,
    meetingUrl: given.meetingUrl ?? known?.meetingUrl ?? null,
    note: given.note ?? known?.note ?? null,
  }
}

function placeOf({ store, uid }: ToolParts, eventId: number) {
  const event = store.positionEvents.find(eventId)
  if (event?.uid !== uid) throw new Refusal(422, '日程不存在或已删除')
  return { event, place: { id: event.positionId, eventId } }
}

const Range = z.object({
  from: DateTime.optional(),
  to: DateTime.optional(),
  includeCompleted: z.boolean().default(false),
  offset: z.coerce.number().int().min(0).default(0),
})

export const calendarTools = {
  /** From today on when nothing else is asked; deadlines of applications stand beside the dates. */
  list_calendar: tool(Range, (parts, { from, to, includeCompleted, offset }) => {
    const { store, uid, clock } = parts
    const start = from?.getTime() ?? clock.now() - DAY / 2
    const isWithin = (time: Date) =>
      time.getTime() >= start && (!to || time.getTime() <= to.getTime())
    const events = store.positionEvents
      .of(uid)
      .filter((event) => isWithin(event.startsAt) && (includeCompleted || !event.completedAt))
      .toSorted((a, b) => a.startsAt.getTime() - b.startsAt.getTime())
    const deadlines = store.positions
      .of(uid)
      .flatMap(({ id, title, companyName, deadlineAt, status }) =>
        deadlineAt && status === 'SCREENED' && isWithin(deadlineAt)
          ? [{ positionId: id, position: title, company: companyName, deadlineAt }]
          : [],
      )
    return {
      now: new Date(clock.now()),
      items: events.slice(offset, offset + PAGE).map((event) => describe(parts, event)),
      deadlines,
      ...(events.length > offset + PAGE && { nextOffset: offset + PAGE }),
    }
  }),
  create_calendar_event: tool(Details.extend({ positionId: Id }), async (parts, given) => {
    const { positionId, ...details } = given
    const body = formOf(null, details)
    const known = parts.store.positionEvents
      .of(parts.uid)
      .find(
        (event) =>
          event.positionId === positionId &&
          event.title === body.title &&
          event.startsAt.getTime() === body.startsAt.getTime(),
      )
    if (known) return { ...describe(parts, known), alreadyExists: true }
    return describe(parts, await parts.calls(positionEventCalls).add({ id: positionId, body }))
  }),
  update_calendar_event: tool(Details.extend(OfEvent.shape), async (parts, given) => {
    const { eventId, ...details } = given
    const { event, place } = placeOf(parts, eventId)
    const body = formOf(event, details)
    return describe(parts, await parts.calls(positionEventCalls).edit({ ...place, body }))
  }),
  complete_calendar_event: tool(
    OfEvent.extend({ completed: z.boolean().default(true) }),
    (parts, { eventId, completed }) =>
      parts
        .calls(positionEventCalls)
        .complete({ ...placeOf(parts, eventId).place, body: { completed } }),
  ),
  delete_calendar_event: tool(OfEvent, (parts, { eventId }) =>
    parts.calls(positionEventCalls).remove(placeOf(parts, eventId).place),
  ),
  read_interview_preparation: tool(OfEvent, (parts, { eventId }) =>
    parts.calls(preparationCalls).read(placeOf(parts, eventId).place),
  ),
  save_interview_preparation: tool(
    OfEvent.extend({ version: z.number().int().min(0), content: PreparationPack }),
    (parts, { eventId, version, content }) => {
      const body = { expectedVersion: version, preparation: content }
      return parts.calls(preparationCalls).save({ ...placeOf(parts, eventId).place, body })
    },
  ),
}
