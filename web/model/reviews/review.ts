import { z } from 'zod'
import { UuidText } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { ReviewAnswers, ReviewRoundField } from './review-field'

export const ReviewRound = z.object({
  id: UuidText,
  number: z.number().int(),
  title: z.string(),
  fields: z.array(ReviewRoundField),
  answers: ReviewAnswers,
  state: withOther(z.enum(['open', 'submitted']), 'submitted'),
  createdAt: z.string(),
  submittedAt: z.string().nullable(),
  /** Once submitted: waiting for the agent, or taken by it. */
  delivery: z.enum(['pending', 'delivered']).nullable(),
  deliveredAt: z.string().nullable(),
  /** The captured version it was opened from, and the one made after the agent applied it. */
  materialVersion: z.number().int(),
  resultMaterialVersion: z.number().int().nullable(),
})
export type ReviewRound = z.infer<typeof ReviewRound>

export const ReviewMaterialAsset = z.object({
  id: UuidText,
  kind: withOther(z.enum(['screenshot', 'attachment']), 'attachment'),
  name: z.string(),
  originalName: z.string().nullable(),
  mime: z.string(),
  page: z.string(),
  section: z.string(),
  capturedAt: z.string(),
  status: withOther(z.enum(['captured', 'attempted', 'confirmed', 'failed']), 'attempted'),
  evidence: z.string().max(2000).nullable().default(null),
})
export type ReviewMaterialAsset = z.infer<typeof ReviewMaterialAsset>

/** The occasion of a capture. */
export const ReviewCaptureReason = withOther(z.enum(['page', 'blocked', 'final', 'ended']), 'page')
export type ReviewCaptureReason = z.infer<typeof ReviewCaptureReason>

/** One version of what the agent filled in; only a complete `final` one can be confirmed. */
export const ReviewMaterial = z.object({
  version: z.number().int(),
  reason: ReviewCaptureReason,
  createdAt: z.string(),
  assets: z.array(ReviewMaterialAsset),
  warnings: z.array(z.string()),
  complete: z.boolean(),
  confirmation: z.object({ at: z.string(), evidence: z.literal('link_holder') }).nullable(),
})
export type ReviewMaterial = z.infer<typeof ReviewMaterial>

export const ReviewState = z.object({
  /** The server refuses a round submitted with an older one. */
  revision: z.number().int().default(0),
  rounds: z.array(ReviewRound),
  /** Oldest first. */
  materials: z.array(ReviewMaterial),
})
export type ReviewState = z.infer<typeof ReviewState>
