import { apiOf } from '@/web/core/api/calls'
import { feedbackCalls } from '@/web/model/calls/feedback'

export const feedbackApi = apiOf(feedbackCalls)
