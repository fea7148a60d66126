import { z } from 'zod'
import {
  MessageAttachment,
  MessageRole,
  TaskMessageContent,
} from '@/web/model/applications/task-message'
import { HttpUrlText, TextOrNumber } from '@/web/model/field-types'

/** A conversation with the job assistant, or one agent that fills in one application. */
export const DesktopTaskKind = z.enum(['conversation', 'application'])
export type DesktopTaskKind = z.infer<typeof DesktopTaskKind>

export const DesktopTaskStatus = z.enum([
  'idle',
  'queued',
  'running',
  'needs_user',
  'stopped',
  'error',
  'interrupted',
  'completed',
  'closed',
])
export type DesktopTaskStatus = z.infer<typeof DesktopTaskStatus>

export const TaskBucket = z.enum(['attention', 'queue', 'finished'])
export type TaskBucket = z.infer<typeof TaskBucket>

export const WaitingReason = z.enum([
  'login',
  'captcha',
  'upload',
  'missing_info',
  'confirm_submission',
  'manual_control',
])
export type WaitingReason = z.infer<typeof WaitingReason>

export const ProfileSource = z.enum(['selected', 'manual'])
export type ProfileSource = z.infer<typeof ProfileSource>

/** Who has the page: while an agent drives it, the user only watches. */
export const BrowserMode = z.enum(['human', 'agent'])
export type BrowserMode = z.infer<typeof BrowserMode>

/** The local copy of a file that was handed to an agent. */
export const AttachmentFile = z.object({
  id: TextOrNumber,
  name: z.string(),
  /** The file's storage path on the server. */
  ossPath: z.string().optional(),
  type: z.string().nullish(),
  description: z.string().nullish(),
  mimeType: z.string().optional(),
  /** An https address or empty. */
  url: z.string().optional(),
  localPath: z.string(),
})
export type AttachmentFile = z.infer<typeof AttachmentFile>

const [TextContent, ...otherContents] = TaskMessageContent.options

/** As in the server's messages, but a local attachment may have no address. */
export const DesktopMessageContent = z.discriminatedUnion('type', [
  TextContent.extend({
    attachments: z
      .array(MessageAttachment.extend({ url: z.union([HttpUrlText, z.literal('')]) }))
      .optional(),
  }),
  ...otherContents,
])
export type DesktopMessageContent = z.infer<typeof DesktopMessageContent>

export const DesktopDelivery = z.enum(['queued', 'consumed', 'cancelled'])
export type DesktopDelivery = z.infer<typeof DesktopDelivery>

export const DesktopTaskMessage = z.object({
  id: z.string(),
  role: MessageRole,
  /** Empty for content that is not text. */
  text: z.string(),
  time: z.string(),
  /** Only on user messages that start or join a run. */
  delivery: DesktopDelivery.optional(),
  /** Stays in the history and is delivered, but is never shown. */
  hidden: z.boolean().optional(),
  /** The page's own id of the message; a second send with it is ignored. */
  clientMessageId: z.string().optional(),
  content: DesktopMessageContent.optional(),
  attachmentFiles: z.array(AttachmentFile).optional(),
  /** Made from a review round of the server; survives a restart while queued. */
  reviewRound: z.boolean().optional(),
  /** The agent worker's id of the message, and the run in which it arrived. */
  sourceId: z.string().optional(),
  epoch: z.string().nullish(),
})
export type DesktopTaskMessage = z.infer<typeof DesktopTaskMessage>

/** The assistant's reply while it arrives; holds all text received so far. */
export const StreamingReply = z.object({
  attemptId: z.string(),
  createdAt: z.string(),
  text: z.string(),
  reasoning: z.string(),
})
export type StreamingReply = z.infer<typeof StreamingReply>
