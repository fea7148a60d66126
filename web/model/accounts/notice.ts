import { z } from 'zod'
import { OffsetDateTime, PositiveInt } from '@/web/model/field-types'

/** An operator's notice to one user. */
export const UserNoticeCreate = z.strictObject({
  uid: PositiveInt,
  title: z.string().trim().min(1, '请填写标题').max(60),
  content: z.string().trim().min(1, '请填写内容').max(2000),
  taskId: z.string().trim().min(1).max(100).optional(),
})
export type UserNoticeCreate = z.infer<typeof UserNoticeCreate>

/** As the user gets it. */
export const UserNotice = z.object({
  id: PositiveInt,
  title: z.string(),
  content: z.string(),
  createdAt: OffsetDateTime,
  taskId: z.string().nullish(),
})
export type UserNotice = z.infer<typeof UserNotice>
