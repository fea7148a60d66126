import { z } from 'zod'
import { CountInt, PositiveInt, UuidText } from './field-types'
import { ReviewCaptureReason, ReviewMaterialAsset } from './review'
import { ReviewAnswers, ReviewRoundField } from './review-field'

/** A file as Base64 text. */
const FileData = z.string().max(28_000_000)

/** The agent opens a round. */
export const ReviewRoundPublish = z.object({
  title: z.string().min(1).max(300),
  fields: z.array(ReviewRoundField).max(200),
  complete: z.boolean(),
  warnings: z.array(z.string()).max(100),
  final: z.boolean().default(false),
})
export type ReviewRoundPublish = z.infer<typeof ReviewRoundPublish>

/** The agent stores what it has filled in. */
export const ReviewCapture = z.object({
  reason: ReviewCaptureReason,
  complete: z.boolean(),
  warnings: z.array(z.string()),
  assets: z.array(ReviewMaterialAsset.extend({ data: FileData })).max(100),
})
export type ReviewCapture = z.infer<typeof ReviewCapture>

/** The shared page saves the changed answers. */
export const ReviewDraftSave = z.object({ roundId: UuidText, answers: ReviewAnswers })
export type ReviewDraftSave = z.infer<typeof ReviewDraftSave>

export const ReviewRoundSubmit = z.object({
  roundId: UuidText,
  /** Of the review state that the submitter saw. */
  revision: CountInt,
})
export type ReviewRoundSubmit = z.infer<typeof ReviewRoundSubmit>

export const ReviewMaterialConfirm = z.object({ version: PositiveInt })
export type ReviewMaterialConfirm = z.infer<typeof ReviewMaterialConfirm>

/** Answered with a ReviewFileAnswer. */
export const ReviewFileUpload = z.object({
  roundId: UuidText,
  fieldId: z.string().min(1),
  name: z.string().min(1).max(200),
  mime: z.string().max(100),
  data: FileData,
})
export type ReviewFileUpload = z.infer<typeof ReviewFileUpload>
