import { expect, test } from 'vitest'
import { assignExperimentVariant, experimentBucket, type ExperimentRollout } from './experiment'

/** A subject whose bucket lies at the edge of a share. */
function subjectIn(bucket: number): string {
  let n = 0
  while (experimentBucket('cards', `u${n}`) !== bucket) n++
  return `u${n}`
}

type Case = [Partial<ExperimentRollout> | null, number, 'old' | 'new', boolean]

test.each<Case>([
  [null, 499, 'old', true],
  [null, 500, 'new', true],
  [{ treatmentPercent: 30 }, 699, 'old', true],
  [{ treatmentPercent: 30 }, 700, 'new', true],
  [{ treatmentPercent: 0 }, 999, 'old', false],
  [{ treatmentPercent: 100 }, 0, 'new', false],
  [{ mode: 'rollback', treatmentPercent: 100 }, 999, 'old', false],
  [{ mode: 'adopt', treatmentPercent: 10 }, 0, 'new', false],
])('under %j bucket %i gets %s', (change, bucket, variant, trackExposure) => {
  const rollout: ExperimentRollout | null = change && {
    mode: 'running',
    treatmentPercent: 50,
    controlArm: 'a',
    treatmentArm: 'b',
    updatedAt: null,
    ...change,
  }
  const subject = subjectIn(bucket)
  const assigned = assignExperimentVariant('cards', subject, 'old', 'new', rollout)
  expect(assigned).toEqual({ variant, trackExposure })
})
