import { z } from 'zod'
import { fnv1a } from '@/web/model/hash'

export const ExperimentRollout = z.strictObject({
  /** Split at the share below; control for everyone; treatment for everyone. */
  mode: z.enum(['running', 'rollback', 'adopt']),
  treatmentPercent: z.number().int().min(0).max(100),
  controlArm: z.string().min(1),
  treatmentArm: z.string().min(1),
  updatedAt: z.string().nullable(),
})
export type ExperimentRollout = z.infer<typeof ExperimentRollout>

/** By experiment key. */
export const ExperimentRolloutTable = z.record(z.string(), ExperimentRollout)
export type ExperimentRolloutTable = z.infer<typeof ExperimentRolloutTable>

export const ExperimentRuntimeConfig = z.strictObject({
  experiments: ExperimentRolloutTable,
  generatedAt: z.string(),
})
export type ExperimentRuntimeConfig = z.infer<typeof ExperimentRuntimeConfig>

export interface ExperimentAssignment<Variant extends string = string> {
  variant: Variant
  /** Whether the caller reports that this subject saw its variant. */
  trackExposure: boolean
}

/** 0 to 999, the same on every device. */
export function experimentBucket(experimentKey: string, subjectId: string): number {
  return fnv1a(`${experimentKey}:${subjectId}`) % 1000
}

/** The treatment has the top of the buckets, so a growing share only moves subjects into it. */
export function assignExperimentVariant<Variant extends string>(
  experimentKey: string,
  subjectId: string,
  control: Variant,
  treatment: Variant,
  rollout?: ExperimentRollout | null,
): ExperimentAssignment<Variant> {
  const { mode, treatmentPercent } = rollout ?? { mode: 'running', treatmentPercent: 50 }
  if (mode === 'rollback' || treatmentPercent <= 0) {
    return { variant: control, trackExposure: false }
  }
  if (mode === 'adopt' || treatmentPercent >= 100) {
    return { variant: treatment, trackExposure: false }
  }
  const isControl = experimentBucket(experimentKey, subjectId) < (100 - treatmentPercent) * 10
  return { variant: isControl ? control : treatment, trackExposure: true }
}
