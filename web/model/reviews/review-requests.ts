import { z } from 'zod'
import { CountInt, PositiveInt, UuidText } from '@/web/model/field-types'
import { isSafePattern } from '@/web/model/safe-pattern'
import { ReviewCaptureReason, ReviewMaterialAsset } from './review'
import { ReviewAnswers, type ReviewField, ReviewRoundField } from './review-field'

/** A file as Base64 text. */
const FileData = z.string().max(28_000_000)

const isTooComplex = ({ pattern }: Pick<ReviewField, 'pattern'>) =>
  pattern !== undefined && (pattern.length > 300 || !isSafePattern(pattern))

/** A rule that answers could not be checked by: the agent is to say so and leave it to a person. */
const PublishedField = ReviewRoundField.superRefine((field, check) => {
  const fields = field.kind === 'repeat' ? [field, ...field.children] : [field]
  for (const [place, one] of fields.entries()) {
    if (!isTooComplex(one)) continue
    const path = place === 0 ? ['pattern'] : ['children', place - 1, 'pattern']
    check.addIssue({
      code: 'custom',
      path,
      message: '原页面格式规则过于复杂，请标记不完整并人工核实',
    })
  }
})

/** The agent opens a round. */
export const ReviewRoundPublish = z.object({
  title: z.string().min(1).max(300),
  fields: z.array(PublishedField).max(200),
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
