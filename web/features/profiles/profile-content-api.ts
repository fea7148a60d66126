import { apiOf } from '@/web/core/api/calls'
import { profileContentCalls } from '@/web/model/calls/profile-content'

export const profileContentApi = apiOf(profileContentCalls)
