import { apiOf } from '@/web/core/api/calls'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'

export const preferenceApi = apiOf(profilePreferenceCalls)
