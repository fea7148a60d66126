import type { OnboardingAction } from '@/web/model/profiles/onboarding'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'

export const startOnboarding = (now: string) =>
  OnboardingProgress.parse({ version: 1, startedAt: now })

type Recorded = (
  progress: OnboardingProgress,
  action: OnboardingAction,
  now: string,
) => Partial<OnboardingProgress>

/** What each action records; a milestone keeps the time of its first visit. */
const recordedBy: Record<OnboardingAction['action'], Recorded> = {
  start: () => ({}),
  defer: ({ deferredAt }, _, now) => ({ deferredAt: deferredAt ?? now }),
  skip_for_target: ({ targetSkippedAt }, _, now) => ({ targetSkippedAt: targetSkippedAt ?? now }),
  continue_application: ({ applicationFocusedAt }, _, now) => ({
    applicationFocusedAt: applicationFocusedAt ?? now,
  }),
  confirm_target_profile: ({ profileCreatedAt }, { profileId }, now) => ({
    profileId,
    profileCreatedAt: profileCreatedAt ?? now,
  }),
  resume_uploaded: (_, { materialId }) => ({ materialId }),
  view_demo: ({ demoViewedAt }, _, now) => ({ demoViewedAt: demoViewedAt ?? now }),
  complete_demo: ({ demoCompletedAt }, _, now) => ({ demoCompletedAt: demoCompletedAt ?? now }),
  choose_route: ({ profileCreatedAt, demoViewedAt, completedAt }, { route }, now) => ({
    chosenRoute: route,
    completedAt: completedAt ?? (profileCreatedAt && demoViewedAt ? now : null),
  }),
  collapse: (_, { collapsed }) => ({ collapsed }),
  dismiss: () => ({ dismissed: true }),
}

export function advanceOnboarding(
  progress: OnboardingProgress | undefined,
  action: OnboardingAction,
  now: string,
): OnboardingProgress {
  const current = progress ?? startOnboarding(now)
  return { ...current, ...recordedBy[action.action](current, action, now) }
}

/** Whoever has a profile and has applied for something needs no guide any more, nor a demonstration. */
export function withFirstApplication(
  progress: OnboardingProgress,
  appliedAt: Date | undefined,
): OnboardingProgress {
  const { profileCreatedAt, completedAt } = progress
  if (completedAt || !profileCreatedAt || !appliedAt) return progress
  return { ...progress, completedAt: appliedAt.toISOString() }
}
