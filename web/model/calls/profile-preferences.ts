import { JobPreferences } from '@/web/model/job-preferences'
import { ToldPreferences } from '@/web/model/told-preferences'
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
