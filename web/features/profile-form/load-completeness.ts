import { profileContentApi } from '@/web/features/profiles'
import { profileCompleteness } from '@/web/model/profile-form'

export const loadCompleteness = async (id: number) =>
  profileCompleteness(await profileContentApi.content({ id }, { silent: true }))
