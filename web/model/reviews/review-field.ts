import { z } from 'zod'
import { CountInt, JsonObject, PositiveInt, UuidText } from '@/web/model/field-types'
import { noteOther, withOther } from '@/web/model/other-words'

export const ReviewFieldKind = withOther(
  z.enum([
    'text',
    'textarea',
    'number',
    'single',
    'multi',
    'search',
    'tree',
    'cascade',
    'date',
    'date-range',
    'file',
    'photo',
  ]),
  'text',
)
export type ReviewFieldKind = z.infer<typeof ReviewFieldKind>

export const ReviewOption = z.object({
  /** What the answer holds; the site shows the label. */
  value: z.string(),
  label: z.string(),
  /** The labels above it in a tree or cascade. */
  path: z.array(z.string()).default([]),
})
export type ReviewOption = z.infer<typeof ReviewOption>

const unusableIds = new Set(['__proto__', 'constructor', 'prototype'])

/** A field of the recruiting site's form. */
export const ReviewField = z.object({
  id: z
    .string()
    .min(1)
    .max(100)
    .refine((id) => !unusableIds.has(id), '字段编号无效'),
  label: z.string().min(1).max(300),
  kind: ReviewFieldKind,
  required: z.boolean().default(false),
  options: z.array(ReviewOption).max(20000).default([]),
  min: z.number().optional(),
  max: z.number().optional(),
  maxLength: PositiveInt.max(50000).optional(),
  /** The site's format rule: a regular expression over the whole answer. */
  pattern: z.string().optional(),
  accept: z.array(z.string()).default([]),
  help: z.string().max(2000).default(''),
  page: z.string().max(300).default(''),
  section: z.string().max(300).default(''),
  /** The field shows only for these answers of another field of its level. */
  visibleWhen: z.object({ field: z.string(), values: z.array(z.string()) }).optional(),
  /** Where the answer belongs in the application profile; open questions have no place there. */
  profile: z
    .object({ section: z.string(), field: z.string(), index: CountInt.optional() })
    .optional(),
})
export type ReviewField = z.infer<typeof ReviewField>

/** A table whose columns are its children. */
export const ReviewRepeatField = ReviewField.extend({
  kind: z.literal('repeat'),
  children: z.array(ReviewField).min(1).max(50),
  minRows: CountInt.default(0),
  maxRows: PositiveInt.max(100).default(20),
})
export type ReviewRepeatField = z.infer<typeof ReviewRepeatField>

export const ReviewRoundField = z.discriminatedUnion('kind', [ReviewField, ReviewRepeatField])
noteOther([...ReviewFieldKind.options, 'repeat'], 'text')
export type ReviewRoundField = z.infer<typeof ReviewRoundField>

/** From field id to answer; what an answer holds depends on its field's kind. */
export const ReviewAnswers = JsonObject
export type ReviewAnswers = z.infer<typeof ReviewAnswers>

export const ReviewFileAnswer = z.object({ assetId: UuidText, name: z.string() })
export type ReviewFileAnswer = z.infer<typeof ReviewFileAnswer>
