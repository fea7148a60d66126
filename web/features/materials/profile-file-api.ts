import { apiOf } from '@/web/core/api/calls'
import { profileFileCalls } from '@/web/model/calls/profile-files'

export const profileFileApi = apiOf(profileFileCalls)
