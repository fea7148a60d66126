import { jobHallFiltersSchema } from '@/web/model/jobs/job-hall-filters'
import type { CallTable } from './call'

/** The filters with which the job hall opens for a profile; null until some were saved. */
export const jobHallFilterCalls = {
  read: {
    method: 'GET',
    path: '/profiles/:id/job-filters',
    result: jobHallFiltersSchema.nullable(),
  },
  save: { method: 'PUT', path: '/profiles/:id/job-filters', body: jobHallFiltersSchema },
} satisfies CallTable
