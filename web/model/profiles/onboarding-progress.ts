import { z } from 'zod'
import { PositiveInt, UtcDateTime } from '@/web/model/field-types'

/** Where onboarding leads: the job hall, or applying from links the user brings. */
export const OnboardingRoute = z.enum(['jobs', 'links'])
export type OnboardingRoute = z.infer<typeof OnboardingRoute>

const Milestone = UtcDateTime.nullable().default(null)

export const OnboardingProgress = z.object({
  version: z.literal(1),
  startedAt: UtcDateTime,
  profileId: PositiveInt.nullable().default(null),
  materialId: PositiveInt.nullable().default(null),
  profileCreatedAt: Milestone,
  demoViewedAt: Milestone,
  demoCompletedAt: Milestone,
  deferredAt: Milestone.describe('用户明确选择稍后完成，不代表已完成任何里程碑'),
  applicationFocusedAt: Milestone.describe(
    'SEO 岗位投递采用轻量确认流程；不代表跳过或完成建档、演示与偏好',
  ),
  targetSkippedAt: Milestone.describe(
    '从公开页带着具体岗位或公司进入，跳过建档与演示直接去投递；不代表已完成任何里程碑',
  ),
  /** Group of a past experiment, for reports only. */
  profileVariant: z.enum(['full', 'minimal']).optional(),
  chosenRoute: OnboardingRoute.nullable().default(null),
  completedAt: Milestone,
  collapsed: z.boolean().default(false),
  dismissed: z.boolean().default(false),
})
export type OnboardingProgress = z.infer<typeof OnboardingProgress>

export const OnboardingState = z.object({
  enabled: z.boolean(),
  progress: OnboardingProgress.nullable(),
  profileName: z.string().nullable(),
  resume: z
    .object({
      id: z.number(),
      name: z.string(),
      parseStatus: z.string().nullable(),
      parseError: z.string().nullable(),
    })
    .nullable(),
})
export type OnboardingState = z.infer<typeof OnboardingState>

type SettlingMilestones = Pick<
  OnboardingProgress,
  'profileCreatedAt' | 'demoViewedAt' | 'deferredAt' | 'targetSkippedAt' | 'applicationFocusedAt'
>

/** The route that an unsettled user is sent back to, or null when they may stay. */
export function shouldRedirectToOnboarding(
  progress: SettlingMilestones | null | undefined,
  routeName: string,
): 'onboarding' | null {
  if (!progress) return null
  const isSettled =
    progress.demoViewedAt ||
    progress.deferredAt ||
    progress.targetSkippedAt ||
    progress.applicationFocusedAt
  if (isSettled || routeName === 'onboarding' || routeName === 'settings') return null
  return routeName === 'demo' && progress.profileCreatedAt ? null : 'onboarding'
}
