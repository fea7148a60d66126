import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { ReviewMaterial, ReviewRound, ReviewState } from '@/web/model/reviews/review'

/** What helpers are asked, and what they see of an application. Its id is the task's. */
const StoredReview = ReviewState.extend({
  id: z.string(),
  rounds: z.array(ReviewRound),
  materials: z.array(ReviewMaterial),
  /** The stop of the agent that was captured last, so that each is captured once. */
  capturedStop: z.string().default(''),
})
export type StoredReview = Kept<typeof StoredReview>

const StoredAsset = z.object({
  id: z.string(),
  taskId: z.string(),
  name: z.string(),
  mime: z.string(),
  file: z.string(),
})

/** Neither tokens nor passwords are kept, only what recognises them. */
const ShareLink = z.object({
  id: z.string(),
  taskId: z.string(),
  password: z.object({ salt: z.string(), hash: z.string() }).nullable(),
  /** Epoch milliseconds. */
  expiresAt: z.number(),
  /** Wrong passwords in a row, and how often they have closed the link. */
  wrongTries: z.number().default(0),
  closings: z.number().default(0),
  closedUntil: z.number().default(0),
})
export type ShareLink = Kept<typeof ShareLink>

const ShareVisit = z.object({ id: z.string(), linkId: z.string() })

export const reviewKinds = {
  reviews: kind(StoredReview, '核对资料不存在'),
  reviewAssets: kind(StoredAsset, '文件不存在或已删除', 'taskId'),
  shareLinks: kind(ShareLink, '分享链接已失效或已过期', 'taskId'),
  shareVisits: kind(ShareVisit, '分享链接已失效或已过期', 'linkId'),
}
