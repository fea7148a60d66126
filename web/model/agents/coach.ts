import { z } from 'zod'
import { ViewerType } from '@/web/model/applications/task'
import { TaskMessage } from '@/web/model/applications/task-message'
import { BrowserMode } from '@/web/model/client/desktop-task'
import {
  CountInt,
  DateTime,
  ifKnown,
  PositiveInt,
  UrlText,
  UuidText,
} from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { QuestionReply } from './question'

/** After this long without a word the next one opens a new conversation. */
export const COACH_IDLE_MS = 5 * 60 * 60_000

/** One conversation with the job assistant in the web workbench. */
export const CoachSession = z.object({
  id: z.string(),
  title: z.string(),
  /** `RUNNING` while the assistant works on a turn. */
  status: withOther(z.enum(['RUNNING', 'IDLE']), 'IDLE'),
  /** What went wrong with the last turn. */
  error: z.string().nullish(),
  createdAt: DateTime,
  lastActivityAt: DateTime.nullish(),
  /** Of two versions the later one counts. */
  updatedAt: DateTime,
  expiresAt: DateTime.nullish(),
})
export type CoachSession = z.infer<typeof CoachSession>

/** `before`: the oldest message at hand. Without a conversation, the account's current one. */
export const CoachMessageQuery = z.object({
  before: z.string().optional(),
  sessionId: z.string().optional(),
})

/** `before`: the last conversation at hand. */
export const CoachSessionQuery = z.object({ before: z.string().optional() })

export const CoachStopQuery = z.object({ sessionId: z.string() })

/** Messages of a conversation, the oldest first; their `taskId` is the conversation's id. */
export const CoachMessagePage = z.object({
  session: CoachSession,
  messages: z.array(TaskMessage),
  hasMore: z.boolean(),
})
export type CoachMessagePage = z.infer<typeof CoachMessagePage>

export const CoachSessionPage = z.object({
  sessions: z.array(CoachSession),
  hasMore: z.boolean(),
})
export type CoachSessionPage = z.infer<typeof CoachSessionPage>

/** The browser that the assistant uses in one conversation. */
export const CoachBrowserState = z.object({
  status: withOther(z.enum(['STARTING', 'READY', 'CLOSED']), 'CLOSED'),
  /** Who has it. */
  mode: withOther(BrowserMode, 'agent'),
  /** What its user is asked to do there. */
  reason: z.string().nullish(),
  viewerType: ifKnown(ViewerType),
  viewUrl: z.string().nullish(),
  activePageUrl: z.string().nullish(),
})
export type CoachBrowserState = z.infer<typeof CoachBrowserState>

export const CoachMessageRequest = z.object({
  message: z.string().trim().min(1).max(4000),
  /** Stays the same when the message is sent again. */
  clientMessageId: UuidText,
  /** The one that the user sees. */
  sessionId: UuidText.optional(),
  /** Set when the message answers a question card. */
  questionReply: QuestionReply.optional(),
})
export type CoachMessageRequest = z.infer<typeof CoachMessageRequest>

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
