import { z } from 'zod'
import { CountInt, PositiveInt, UrlText, UuidText } from './field-types'

/** Body of POST `/coach/message`. */
export const CoachMessageRequest = z.object({
  message: z.string().trim().min(1).max(4000),
  /** Stays the same when the message is sent again. */
  clientMessageId: UuidText,
  sessionId: UuidText.optional(),
})
export type CoachMessageRequest = z.infer<typeof CoachMessageRequest>

/** Body of PATCH `/coach/sessions/{id}`. */
export const CoachSessionRename = z.object({ title: z.string().trim().min(1).max(80) })
export type CoachSessionRename = z.infer<typeof CoachSessionRename>

export const SocialNote = z.object({
  note_id: z.string().regex(/^[0-9a-f]{24}$/i),
  title: z.string(),
  /** Only what the platform returned: no guesses at pictures or a cut body. */
  content: z.string(),
  /** With its signature parameters, without which the note does not open. */
  url: UrlText,
  author: z.string().nullish(),
})
export type SocialNote = z.infer<typeof SocialNote>

/** What the assistant found on the social platform. */
export const SocialNoteSearchResult = z.object({
  status: z.literal('ok'),
  data_state: z.enum(['complete', 'partial', 'empty']),
  data: z.object({ items: z.array(SocialNote) }),
  page: z.object({ page: PositiveInt, page_size: CountInt, has_more: z.boolean() }),
})
export type SocialNoteSearchResult = z.infer<typeof SocialNoteSearchResult>
