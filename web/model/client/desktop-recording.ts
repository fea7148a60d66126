import { z } from 'zod'
import { RecordedEvent } from '@/web/model/browsers/recording'
import { CountInt, UtcDateTime, UuidText } from '@/web/model/field-types'

/** An event with the page it comes from. Times are epoch milliseconds. */
export const BufferedEvent = z.object({
  event: RecordedEvent,
  /** It belongs to a picture of the whole page that is taken every now and then. */
  isCheckout: z.boolean(),
  pageUrl: z.string(),
  pageTitle: z.string(),
  /** By the page's clock. */
  emittedAt: z.number(),
})

export const RecordingEntry = BufferedEvent.extend({
  /** By the client's clock. */
  receivedAt: z.number(),
})
export type RecordingEntry = z.infer<typeof RecordingEntry>

/** One recording of an application: a client that starts anew begins another. */
const RecordingSession = z.object({ sessionId: UuidText, segment: z.string().max(100) })

export const MOST_ENTRIES = 2000

/** What a desktop client has recorded in a few seconds. */
export const RecordingChunk = RecordingSession.extend({
  /** Counts the chunks that the server has taken; an answer that was lost brings the same one again. */
  seq: CountInt,
  startedAt: UtcDateTime,
  endedAt: UtcDateTime,
  events: z.array(RecordingEntry).min(1).max(MOST_ENTRIES),
})
export type RecordingChunk = z.infer<typeof RecordingChunk>

export const RecordingFinish = RecordingSession.extend({
  status: z.string(),
  reason: z.string().optional(),
})
export type RecordingFinish = z.infer<typeof RecordingFinish>
