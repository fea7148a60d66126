import type { z } from 'zod'
import { apiOf } from '@/web/core/api/calls'
import { onboardingCalls } from '@/web/model/calls/onboarding'
import type { OnboardingAction, OnboardingProfileRequest } from '@/web/model/profiles/onboarding'

const onboarding = apiOf(onboardingCalls)

export const getOnboardingStatus = () => onboarding.state()

export const saveOnboardingAction = (body: OnboardingAction) => onboarding.act({ body })

export const createOnboardingProfile = (body: z.input<typeof OnboardingProfileRequest>) =>
  onboarding.createProfile({ body })
