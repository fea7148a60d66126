import type { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'
import type { OnboardingAction, OnboardingProfileRequest } from '@/web/model/onboarding'
import { OnboardingState } from '@/web/model/onboarding-progress'

const options = { result: OnboardingState }

export const getOnboardingStatus = () => apiClient.get('/user/onboarding', {}, options)

export const saveOnboardingAction = (body: OnboardingAction) =>
  apiClient.patch('/user/onboarding', body, options)

export const createOnboardingProfile = (body: z.input<typeof OnboardingProfileRequest>) =>
  apiClient.post('/user/onboarding/profile', body, options)
