import { apiOf } from '@/web/core/api/calls'
import { profileCalls } from '@/web/model/calls/profiles'

export const profileApi = apiOf(profileCalls)
