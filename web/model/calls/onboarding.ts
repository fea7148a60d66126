import { OnboardingAction, OnboardingProfileRequest } from '@/web/model/profiles/onboarding'
import { OnboardingState } from '@/web/model/profiles/onboarding-progress'
import type { CallTable } from './call'

export const onboardingCalls = {
  state: { method: 'GET', path: '/user/onboarding', result: OnboardingState },
  act: {
    method: 'PATCH',
    path: '/user/onboarding',
    body: OnboardingAction,
    result: OnboardingState,
  },
  createProfile: {
    method: 'POST',
    path: '/user/onboarding/profile',
    once: true,
    body: OnboardingProfileRequest,
    result: OnboardingState,
  },
} satisfies CallTable
