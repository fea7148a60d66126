import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'
import {
  ApplicationProfile,
  ProfileCreateRequest,
  ProfileRenameRequest,
  ProfileWithData,
} from '@/web/model/profiles/application-profile'
import type { CallTable } from './call'

const ActiveResume = z.object({ materialId: PositiveInt.nullable() })

export const profileCalls = {
  list: { method: 'GET', path: '/profiles', result: z.array(ProfileWithData) },
  create: {
    method: 'POST',
    path: '/profiles',
    once: true,
    body: ProfileCreateRequest,
    result: ApplicationProfile,
  },
  rename: { method: 'PUT', path: '/profiles/:id', body: ProfileRenameRequest },
  remove: { method: 'DELETE', path: '/profiles/:id', once: true },
  makeDefault: { method: 'POST', path: '/profiles/:id/default' },
  /** Null lets the profile follow the newest upload. */
  chooseResume: { method: 'POST', path: '/profiles/:id/active-resume', body: ActiveResume },
} satisfies CallTable
