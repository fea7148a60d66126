import { apiOf } from '@/web/core/api/calls'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profileCompleteness } from '@/web/model/profile-form'

export const profileContentApi = apiOf(profileContentCalls)

export const loadCompleteness = async (id: number) =>
  profileCompleteness(await profileContentApi.content({ id }, { silent: true }))
