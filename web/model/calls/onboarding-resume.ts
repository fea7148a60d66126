import { z } from 'zod'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import type { CallTable } from './call'

/** What the résumé of a newcomer says, before there is a profile. */
const OnboardingFindings = z.object({
  /** What it would put into the profile. */
  changes: z.array(z.object({ id: z.string(), section: z.string(), text: z.string() })),
  /** What its owner seems to look for. */
  wishes: JobPreferences,
})
export type OnboardingFindings = z.infer<typeof OnboardingFindings>

export const onboardingResumeCalls = {
  findings: {
    method: 'GET',
    path: '/user/onboarding/resume',
    result: OnboardingFindings.nullable(),
  },
} satisfies CallTable
