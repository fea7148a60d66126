import { apiOf } from '@/web/core/api/calls'
import { preparationCalls } from '@/web/model/calls/preparations'

export const preparationApi = apiOf(preparationCalls)
