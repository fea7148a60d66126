import { KeptProfile, ToldProfile } from '@/web/model/profile-form'
import type { CallTable } from './call'

/** What is in a profile: long records, which lists do without. */
export const profileContentCalls = {
  /** Null while nothing was filled in. */
  content: {
    method: 'GET',
    path: '/profiles/:id/structured',
    result: ToldProfile.nullable(),
  },
  save: { method: 'POST', path: '/profiles/:id/structured', body: KeptProfile },
} satisfies CallTable
