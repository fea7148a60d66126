import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'

/** Asks why jobs fit a profile. */
export const JobFitRequest = z.object({
  profileId: PositiveInt,
  jobIds: z.array(PositiveInt).min(1).max(10),
})
export type JobFitRequest = z.infer<typeof JobFitRequest>

export const JobFitReason = z.object({
  /** The job. */
  id: PositiveInt,
  reason: z.string(),
  /** What the profile lacks for the job. */
  gap: z.string(),
})
export type JobFitReason = z.infer<typeof JobFitReason>

export const JobFitBatch = z.object({
  items: z.array(JobFitReason),
  /** Jobs whose explanation is not ready yet. */
  pending: z.array(PositiveInt),
})
export type JobFitBatch = z.infer<typeof JobFitBatch>
