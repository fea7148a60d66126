import { apiOf } from '@/web/core/api/calls'
import { preparationCalls } from '@/web/model/calls/position-notes'

export const preparationApi = apiOf(preparationCalls)
