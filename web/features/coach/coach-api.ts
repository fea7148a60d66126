import { apiOf } from '@/web/core/api/calls'
import { coachBrowserCalls, coachCalls } from '@/web/model/calls/coach'

export const coachApi = apiOf(coachCalls)
export const coachBrowserApi = apiOf(coachBrowserCalls)
