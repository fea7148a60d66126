import { z } from 'zod'
import { QueryPositiveInt } from '@/web/model/field-types'
import {
  MaterialParseStatus,
  MaterialProfileLinks,
  MaterialUpload,
  MaterialWithProfiles,
} from '@/web/model/material'
import { MaterialDetail } from '@/web/model/material-detail'
import type { CallTable, PushTable } from './call'

const MaterialQuery = z.object({
  profileId: QueryPositiveInt.optional(),
  /** Several are separated by commas. */
  type: z.string().optional(),
})

/** The user's files; a résumé is read by the server afterwards. */
export const materialCalls = {
  list: {
    method: 'GET',
    path: '/materials',
    query: MaterialQuery,
    result: z.array(MaterialWithProfiles),
  },
  upload: {
    method: 'POST',
    path: '/materials/file',
    form: MaterialUpload,
    result: MaterialDetail,
    patience: 300_000,
  },
  link: { method: 'PUT', path: '/materials/:id/profiles', body: MaterialProfileLinks },
  parseAgain: { method: 'POST', path: '/materials/:id/retry-parse' },
  remove: { method: 'DELETE', path: '/materials/:id' },
} satisfies CallTable

/** Whoever has the address may read the file. */
export const fileCalls = {
  read: { method: 'GET', path: '/files/:secret/:name', open: true, bytes: true },
} satisfies CallTable

const MaterialUpdate = z.object({
  materialId: z.number(),
  status: MaterialParseStatus,
  error: z.string().nullable(),
})

export const materialPushes = {
  /** How the reading of a résumé went. */
  update: { channel: 'material:*', event: 'UPDATE', payload: MaterialUpdate },
} satisfies PushTable
