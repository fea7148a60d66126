import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'

/** Which recommendation led the user to a job; travels with the task that came of it. */
export const RecommendationAttribution = z.strictObject({
  runId: z.string().min(1).max(40),
  jobId: PositiveInt,
  /** Place of the job in the list as shown. */
  position: z.number().int().min(0).max(100000),
  order: z.enum(['recommended', 'match', 'recent']),
})
export type RecommendationAttribution = z.infer<typeof RecommendationAttribution>

export const RecommendationEvent = RecommendationAttribution.extend({
  event: z.enum(['impression', 'open', 'dismiss']),
})
export type RecommendationEvent = z.infer<typeof RecommendationEvent>
