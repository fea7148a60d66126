import { apiOf } from '@/web/core/api/calls'
import { coachCalls } from '@/web/model/calls/coach'

export const coachApi = apiOf(coachCalls)
