import { PreparationUpdate, PreparationView } from '@/web/model/interview-preparation'
import {
  PositionTimelineEntry,
  PositionTimelineNote,
  PositionTimelinePage,
  PositionTimelineQuery,
} from '@/web/model/position-timeline'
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
    body: PositionTimelineNote,
    result: PositionTimelineEntry,
  },
} satisfies CallTable

/** What the user gathers for one interview or test. */
export const preparationCalls = {
  read: {
    method: 'GET',
    path: '/positions/:id/events/:eventId/preparation',
    result: PreparationView,
  },
  save: {
    method: 'PATCH',
    path: '/positions/:id/events/:eventId/preparation',
    body: PreparationUpdate,
    result: PreparationView,
  },
} satisfies CallTable
