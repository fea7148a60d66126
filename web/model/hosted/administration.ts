import { z } from 'zod'
import { CountInt, DateTime, QueryNumber, UrlText, UuidText, paging } from '@/web/model/field-types'

/** The plain query of the user list. `AdminUserQuery` is the checked one. */
export const AdminUserListQuery = z.object({
  page: QueryNumber.default(1),
  pageSize: QueryNumber.default(50),
  search: z.string().optional(),
  uid: QueryNumber.optional(),
  channel: z.string().optional(),
  startDate: z.string().optional(),
  endDate: z.string().optional(),
})
export type AdminUserListQuery = z.infer<typeof AdminUserListQuery>

const isBlank = (value: unknown) =>
  value === null || (typeof value === 'string' && value.trim() === '')
/** A form sends the fields that nobody filled in as well. */
const filledIn = <Field extends z.ZodType>(field: Field) =>
  z.preprocess((value) => (isBlank(value) ? undefined : value), field)
const filterText = (length: number) => filledIn(z.string().trim().max(length).optional())

const adminPaging = paging(50)

export const AdminUserQuery = z.object({
  page: filledIn(adminPaging.page),
  pageSize: filledIn(adminPaging.pageSize),
  search: filterText(200),
  /** `direct` means users without a channel, any other value the stored channel itself. */
  channel: filterText(64),
  /** Registration time in Beijing: YYYY-MM-DD or YYYY-MM-DDTHH:mm:ss. */
  startDate: filterText(40),
  /** A date alone includes that whole day. */
  endDate: filterText(40),
})
export type AdminUserQuery = z.infer<typeof AdminUserQuery>

/** Users of one registration channel, `direct` for those without. */
export const ChannelCount = z.object({ key: z.string(), count: CountInt })
export type ChannelCount = z.infer<typeof ChannelCount>

export const ChannelCountQuery = z.object({
  startDate: z.string().optional(),
  endDate: z.string().optional(),
  channel: z.string().optional(),
})
export type ChannelCountQuery = z.infer<typeof ChannelCountQuery>

/** Addresses that the agent does not work on; "*" stands for any text. */
export const UnsupportedUrlPattern = z.object({
  id: z.number(),
  urlPattern: z.string().describe('URL 通配符模式'),
  reason: z.string().describe('不支持原因'),
  enabled: z.boolean().default(true),
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type UnsupportedUrlPattern = z.infer<typeof UnsupportedUrlPattern>

export const UnsupportedUrlPatternInput = z.object({
  urlPattern: z.string().min(1).optional(),
  reason: z.string().min(1).optional(),
  enabled: z.boolean().default(true),
})
export type UnsupportedUrlPatternInput = z.infer<typeof UnsupportedUrlPatternInput>

/** One public page in the queue of addresses submitted to a search engine. */
export const UrlSubmissionEntry = z.object({
  siteUrl: UrlText,
  path: z.string(),
  /** Where the page was discovered. */
  source: z.string().nullable(),
  sourceFingerprint: z.string().nullable(),
  revision: CountInt,
  observedHash: z.string().nullable(),
  submittedHash: z.string().nullable(),
  wasPublished: z.boolean(),
  /** A submission is due. */
  pending: z.boolean(),
  /** Higher goes first. */
  priority: z.number().int(),
  nextAttemptAt: DateTime,
  lastAttemptAt: DateTime.nullable(),
  lastSubmittedAt: DateTime.nullable(),
  /** The last answer with status 200. */
  lastAcceptedAt: DateTime.nullable(),
  lastHttpStatus: z.number().int().nullable(),
  attempts: CountInt,
  /** Held by the worker that submits the page. */
  leaseToken: z.string().nullable(),
  leaseUntil: DateTime.nullable(),
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type UrlSubmissionEntry = z.infer<typeof UrlSubmissionEntry>

/** Reserved before sending; `UNKNOWN` when nobody can tell whether it went out. */
export const SmsNotificationStatus = z.enum(['RESERVED', 'SENT', 'FAILED', 'UNKNOWN', 'CANCELLED'])
export type SmsNotificationStatus = z.infer<typeof SmsNotificationStatus>

/** One text message about an application task. */
export const SmsNotificationRecord = z.object({
  id: UuidText,
  uid: z.number().int(),
  key: z.string(),
  kind: z.literal('apply'),
  taskId: z.string().nullable(),
  /** The to-do that caused the message. */
  attentionId: UuidText.nullable(),
  templateCode: z.string(),
  status: SmsNotificationStatus,
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type SmsNotificationRecord = z.infer<typeof SmsNotificationRecord>
