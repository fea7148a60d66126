import { z } from 'zod'
import { UtcDateTime, UuidText } from '@/web/model/field-types'

export const ObservationKind = z.enum([
  'state',
  'interaction',
  'browser_interaction',
  'input_error',
  'prompt_exposed',
  'continue_clicked',
  'continue_accepted',
  'continue_error',
  'leave',
])
export type ObservationKind = z.infer<typeof ObservationKind>

/** How the user attends to a task that waits for them, as one view of it sees it. */
export const AttentionObservation = z.object({
  eventId: UuidText,
  /** Of the to-do; null where the view knows none. */
  attentionId: UuidText.nullable(),
  viewId: z.string(),
  /** Counts up within the view. */
  sequence: z.number().int().min(0),
  kind: ObservationKind,
  clientAttentionKnown: z.boolean(),
  /** The view's event stream is open. */
  updatesConnected: z.boolean(),
  visible: z.boolean(),
  focused: z.boolean(),
  recentInteraction: z.boolean(),
  /** Of the view's remote browser. */
  browser: z.enum(['unknown', 'connecting', 'ready', 'paused', 'error', 'disconnected']),
  mode: z.enum(['page', 'dom', 'desktop']),
  sentAt: UtcDateTime,
})
export type AttentionObservation = z.infer<typeof AttentionObservation>
