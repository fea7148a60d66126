import { apiOf } from '@/web/core/api/calls'
import { profileContentCalls } from '@/web/model/calls/profile-content'

/** Apart from profileApi: long records load with the pages that edit them. */
export const profileContentApi = apiOf(profileContentCalls)
