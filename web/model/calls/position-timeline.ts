import {
  PositionTimelineEntry,
  PositionTimelineNote,
  PositionTimelinePage,
  PositionTimelineQuery,
} from '@/web/model/applications/position-timeline'
import type { CallTable } from './call'

/** What has happened around the tracked positions. */
export const positionTimelineCalls = {
  list: {
    method: 'GET',
    path: '/positions/timeline',
    query: PositionTimelineQuery,
    result: PositionTimelinePage,
  },
  addNote: {
    method: 'POST',
    path: '/positions/:id/timeline',
    once: true,
    body: PositionTimelineNote,
    result: PositionTimelineEntry,
  },
} satisfies CallTable
