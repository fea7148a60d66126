import { apiOf } from '@/web/core/api/calls'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'

export const positionTimelineApi = apiOf(positionTimelineCalls)
