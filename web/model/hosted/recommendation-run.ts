import { z } from 'zod'
import { CountInt, JsonObject, PositiveInt } from '@/web/model/field-types'

const Amount = z.number().min(0)

/** What one run of the recommendation was computed from. */
export const RecommendationInputSnapshot = z.object({
  profileId: PositiveInt.nullable(),
  profileVersion: z.string().nullable(),
  preferenceVersion: z.string().nullable(),
  preferences: JsonObject.nullable(),
  candidate: JsonObject.nullable(),
})
export type RecommendationInputSnapshot = z.infer<typeof RecommendationInputSnapshot>

export const RecommendationRunTrace = z.object({
  source: z.string(),
  selection: JsonObject.optional(),
  upstream: z
    .array(
      z.object({
        stage: z.string(),
        model: z.string().optional(),
        durationMs: Amount,
        status: z.string(),
        calls: CountInt,
        tokens: Amount.nullable(),
      }),
    )
    .optional(),
  query: JsonObject.optional(),
  recallMs: Amount.optional(),
  detailMs: Amount.optional(),
  rankingMs: Amount.optional(),
  totalMs: Amount.optional(),
  cacheHit: z.boolean().optional(),
  calls: CountInt.optional(),
  tokens: CountInt.nullable().default(null),
  cost: Amount.nullable().default(null),
  currency: z.string().nullable().default(null),
})
export type RecommendationRunTrace = z.infer<typeof RecommendationRunTrace>
