import { apiOf } from '@/web/core/api/calls'
import { materialCalls } from '@/web/model/calls/materials'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profileFileCalls } from '@/web/model/calls/profile-files'

export const materialApi = apiOf(materialCalls)
export const profileFileApi = apiOf(profileFileCalls)
export const profileContentApi = apiOf(profileContentCalls)
