import { z } from 'zod'
import { AttentionTodo } from '@/web/model/applications/attention'
import { KeptFact } from '@/web/model/applications/kept-facts'
import { PendingSubmission, SubmissionConfirmation } from '@/web/model/applications/task'
import {
  AttachmentFile,
  type BrowserMode,
  DesktopTaskKind,
  DesktopTaskMessage,
  DesktopTaskStatus,
  ProfileSource,
  type StreamingReply,
  WaitingReason,
} from '@/web/model/client/desktop-task'

export const TaskId = z.string().regex(/^[0-9a-f-]{36}$/)

/** A message that cannot be read is left out; the others stay. */
const SavedMessages = z
  .array(z.unknown())
  .transform((messages) =>
    messages.flatMap((message) => SavedMessage.safeParse(message).data ?? []),
  )
const SavedMessage = DesktopTaskMessage.extend({
  content: DesktopTaskMessage.shape.content.catch(undefined),
})

const Untold = z.object({
  method: z.string(),
  route: z.string(),
  body: z.unknown().optional(),
})

/** What is kept of a task across restarts, in the order in which it is written. */
export const SavedTask = z.object({
  /** The server holds a task with this id. */
  serverTask: z.boolean(),
  applicationAttachments: z.array(AttachmentFile).readonly(),
  id: TaskId,
  profile: z.string(),
  profileId: z.number().int().nullable(),
  profileSource: ProfileSource,
  messages: SavedMessages,
  /** The address to open again. */
  url: z.string(),
  lastBrowserUrl: z.string().nullable(),
  applicationUrl: z.string().nullable(),
  isDemo: z.boolean(),
  browserUsed: z.boolean(),
  /** Empty when the title follows from the conversation. */
  title: z.string(),
  kind: DesktopTaskKind,
  originConversationId: z.string().nullable(),
  legacyMigrated: z.boolean(),
  legacyPositionId: z.number().int().nullable(),
  delegatedApplicationIds: z.array(z.string()).readonly(),
  ownerUid: z.number().int().nullable(),
  positionId: z.number().int().nullable(),
  /** An application that the user ended. */
  archived: z.boolean(),
  updatedAt: z.string(),
  status: DesktopTaskStatus.catch('idle'),
  attention: z.string().nullable(),
  waitingReason: WaitingReason.nullable(),
  todo: AttentionTodo.readonly().nullable(),
  submissionConfirmation: SubmissionConfirmation.readonly().nullable(),
  pendingSubmission: PendingSubmission.readonly().nullable(),
  serviceCompleted: z.boolean(),
  /** Its pages have sent something while they were the user's. */
  hasUserSent: z.boolean().default(false),
  /** When the user last did there what an agent had left to them. */
  handledAt: z.string().default(''),
  submittedUrl: z.string().nullable(),
  /** What its agent has kept of the form, in its own words. */
  form: z.unknown().optional(),
  /** News that the server could not be told yet. */
  untold: z.array(Untold).readonly().default([]),
  /** Answers that belong into the profile and are not there yet. */
  unkept: z.array(KeptFact).readonly().default([]),
})
export type SavedTask = z.infer<typeof SavedTask>

/** An input that waits to start a run; a run takes exactly one. */
export interface PendingInput {
  /** Empty for a confirmation. */
  text: string
  messageId: string | null
  profile?: string
  profileId?: number | null
  /** All files of the task's messages when the input was queued, and those of this input. */
  attachments?: readonly AttachmentFile[]
  newAttachments?: readonly AttachmentFile[]
  userMessage?: boolean
  brief?: boolean
  confirmation?: { id: string; approved: boolean }
  /** Being offered to the running turn. */
  splicing?: boolean
}

export interface RunProfile {
  text: string
  id: number | null
  attachments: readonly AttachmentFile[]
}

type Owned = 'status' | 'waitingReason' | 'archived'

/**
 * Saved fields are replaced, never changed inside: a task whose fields are the same objects as at
 * the last save is not written anew.
 */
export interface DesktopTask extends Omit<SavedTask, 'url' | 'isDemo' | 'messages' | Owned> {
  /** Written by the transitions alone. */
  readonly status: DesktopTaskStatus
  readonly waitingReason: WaitingReason | null
  readonly archived: boolean
  messages: readonly Readonly<DesktopTaskMessage>[]
  /** Where a new tab of the task opens. */
  initialUrl: string
  activeTabId: string | null
  streaming: StreamingReply | null
  /** Short progress line; empty when nothing runs. */
  trace: string
  /** Of the run in flight. */
  readonly epoch: string | null
  /** The worker has not confirmed a stop yet. */
  readonly stopping: boolean
  readonly browserMode: BrowserMode
  pending: PendingInput[]
  runProfile?: RunProfile
  profileAttachments?: readonly AttachmentFile[]
  /** For the run to come. */
  assetsPrepared?: boolean
  /** Its site may have the application, and no agent has come to ask about that yet. */
  isUnclear?: boolean
}
