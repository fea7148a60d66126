import { profileContentApi } from '@/web/features/profile'
import { profileCompleteness } from '@/web/model/profile-form'

export const loadCompleteness = async (id: number) =>
  profileCompleteness(await profileContentApi.content({ id }, { silent: true }))
