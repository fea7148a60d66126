import { z } from 'zod'
import { UrlText } from '@/web/model/field-types'
import { ReviewState } from '@/web/model/reviews/review'

export const TaskShareLinkRequest = z.strictObject({
  password: z.string().min(4).max(64).optional(),
  expiresInDays: z.number().int().min(1).max(30).default(14),
})
export type TaskShareLinkRequest = z.infer<typeof TaskShareLinkRequest>

export const TaskShareLink = z.object({
  url: UrlText,
  expiresAt: z.string(),
  passwordProtected: z.boolean(),
})
export type TaskShareLink = z.infer<typeof TaskShareLink>

export const TaskShareUnlockRequest = z.strictObject({ password: z.string().max(64).optional() })
export type TaskShareUnlockRequest = z.infer<typeof TaskShareUnlockRequest>

export const TaskShareAccess = z.object({
  accessToken: z.string(),
  passwordRequired: z.literal(false),
})
export type TaskShareAccess = z.infer<typeof TaskShareAccess>

/** What the holder of a share link sees. */
export const SharedTaskReview = z.object({
  task: z.object({
    company: z.string().nullable(),
    jobPosition: z.string().nullable(),
    status: z.string(),
  }),
  review: ReviewState,
  accessToken: z.string(),
})
export type SharedTaskReview = z.infer<typeof SharedTaskReview>
