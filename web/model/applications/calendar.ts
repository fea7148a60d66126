import { z } from 'zod'
import {
  CountInt,
  numberText,
  OffsetDateTime,
  PositiveInt,
  QueryPositiveInt,
  queryPositiveInt,
} from '@/web/model/field-types'
import { PositionEventForm } from './position-event'

// The assistant writes these times, so each says its offset: nothing is guessed.

export const CalendarQuery = z.object({
  /** Included; absent: today 00:00 in Beijing. */
  from: OffsetDateTime.optional(),
  /** Excluded; absent: 31 days after `from`. */
  to: OffsetDateTime.optional(),
  positionId: QueryPositiveInt.optional(),
  /** Also past events of closed positions. */
  includeCompleted: z.boolean().default(false),
  limit: queryPositiveInt(100).default(50),
  offset: numberText(CountInt).default(0),
})
export type CalendarQuery = z.infer<typeof CalendarQuery>

const { durationMinutes, location, meetingUrl, note } = PositionEventForm.shape

export const CalendarEventCreate = PositionEventForm.extend({
  startsAt: OffsetDateTime,
  positionId: PositiveInt,
  durationMinutes: durationMinutes.default(60),
  location: location.default(null),
  meetingUrl: meetingUrl.default(null),
  note: note.default(null),
})
export type CalendarEventCreate = z.infer<typeof CalendarEventCreate>

export const CalendarEventUpdate = PositionEventForm.partial().extend({
  startsAt: OffsetDateTime.optional(),
  eventId: PositiveInt,
})
export type CalendarEventUpdate = z.infer<typeof CalendarEventUpdate>
