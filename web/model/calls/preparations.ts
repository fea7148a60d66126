import { PreparationUpdate, PreparationView } from '@/web/model/interviews/interview-preparation'
import type { CallTable } from './call'

/** What the user gathers for one interview or test. */
export const preparationCalls = {
  read: {
    method: 'GET',
    path: '/positions/:id/events/:eventId/preparation',
    result: PreparationView,
    exact: true,
  },
  save: {
    method: 'PATCH',
    path: '/positions/:id/events/:eventId/preparation',
    body: PreparationUpdate,
    result: PreparationView,
  },
} satisfies CallTable
