import { JobPreferences } from '@/web/model/jobs/job-preferences'
import { ToldPreferences } from '@/web/model/jobs/told-preferences'
import type { CallTable } from './call'

/** Where and how a profile's owner looks for work. */
export const profilePreferenceCalls = {
  read: {
    method: 'GET',
    path: '/job-hall/profiles/:id/preferences',
    result: ToldPreferences.nullable(),
    exact: true,
  },
  save: {
    method: 'PUT',
    path: '/job-hall/profiles/:id/preferences',
    body: JobPreferences,
    result: ToldPreferences,
  },
} satisfies CallTable
