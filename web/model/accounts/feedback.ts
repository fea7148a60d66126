import { z } from 'zod'
import { OffsetDateTime, PositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'

export const FeedbackCreate = z.object({
  content: z.string().trim().min(1, '请写下遇到的问题').max(2000),
  contact: z.string().trim().max(100).optional(),
  /** The page the user was on. */
  page: z.string().max(500).optional(),
  taskId: z.string().max(100).optional(),
})
export type FeedbackCreate = z.infer<typeof FeedbackCreate>

export const FeedbackStatus = withOther(z.enum(['open', 'resolved']), 'open')
export type FeedbackStatus = z.infer<typeof FeedbackStatus>

export const FeedbackAdminUpdate = z.object({
  status: FeedbackStatus.optional(),
  adminNote: z.string().trim().max(2000).optional(),
})
export type FeedbackAdminUpdate = z.infer<typeof FeedbackAdminUpdate>

export const FeedbackReply = z.object({
  content: z.string().trim().min(1, '请填写内容').max(2000),
})
export type FeedbackReply = z.infer<typeof FeedbackReply>

export const FeedbackMessage = z.object({
  id: PositiveInt,
  role: withOther(z.enum(['user', 'admin']), 'admin'),
  content: z.string(),
  createdAt: OffsetDateTime,
})
export type FeedbackMessage = z.infer<typeof FeedbackMessage>

/** What a user wrote, with everything said about it since. */
export const FeedbackThread = z.object({
  id: PositiveInt,
  content: z.string(),
  page: z.string().nullish(),
  /** Open while it waits for a reply. */
  status: FeedbackStatus,
  messages: z.array(FeedbackMessage),
  /** A reply exists that the user has not opened. */
  unread: z.boolean(),
  createdAt: OffsetDateTime,
})
export type FeedbackThread = z.infer<typeof FeedbackThread>
