import { z } from 'zod'
import {
  ApplicationProfile,
  ProfileCreateRequest,
  ProfileRenameRequest,
  ProfileWithData,
} from '@/web/model/application-profile'
import { PositiveInt } from '@/web/model/field-types'
import { JobPreferences } from '@/web/model/job-preferences'
import { ProfileRecord } from '@/web/model/profile-record'
import type { CallTable } from './call'

const ActiveResume = z.object({ materialId: PositiveInt.nullable() })

export const profileCalls = {
  list: { method: 'GET', path: '/profiles', result: z.array(ProfileWithData) },
  create: {
    method: 'POST',
    path: '/profiles',
    body: ProfileCreateRequest,
    result: ApplicationProfile,
  },
  rename: {
    method: 'PUT',
    path: '/profiles/:id',
    body: ProfileRenameRequest,
    result: ApplicationProfile,
  },
  remove: { method: 'DELETE', path: '/profiles/:id' },
  makeDefault: { method: 'POST', path: '/profiles/:id/default' },
  /** Null while nothing was filled in. */
  content: { method: 'GET', path: '/profiles/:id/structured', result: ProfileRecord.nullable() },
  save: { method: 'POST', path: '/profiles/:id/structured', body: ProfileRecord },
  /** Null lets the profile follow the newest upload. */
  chooseResume: { method: 'POST', path: '/profiles/:id/active-resume', body: ActiveResume },
  preferences: {
    method: 'GET',
    path: '/job-hall/profiles/:id/preferences',
    result: JobPreferences.nullable(),
  },
  savePreferences: {
    method: 'PUT',
    path: '/job-hall/profiles/:id/preferences',
    body: JobPreferences,
    result: JobPreferences,
  },
} satisfies CallTable
