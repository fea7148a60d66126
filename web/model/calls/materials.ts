import { z } from 'zod'
import { QueryPositiveInt } from '@/web/model/field-types'
import {
  MaterialParseStatus,
  MaterialProfileLinks,
  MaterialWithProfiles,
} from '@/web/model/profiles/material'
import type { CallTable, PushTable } from './call'

const MaterialQuery = z.object({
  profileId: QueryPositiveInt.optional(),
  /** Several are separated by commas. */
  type: z.string().optional(),
})

/** The user's files. */
export const materialCalls = {
  list: {
    method: 'GET',
    path: '/materials',
    query: MaterialQuery,
    result: z.array(MaterialWithProfiles),
  },
  link: { method: 'PUT', path: '/materials/:id/profiles', body: MaterialProfileLinks },
  parseAgain: { method: 'POST', path: '/materials/:id/retry-parse' },
  remove: { method: 'DELETE', path: '/materials/:id', once: true },
} satisfies CallTable

/** Whoever has the address may read the file. */
export const fileCalls = {
  read: { method: 'GET', path: '/files/:secret/:name', open: true, bytes: true },
} satisfies CallTable

const MaterialUpdate = z.object({
  materialId: z.number(),
  status: MaterialParseStatus.optional(),
  error: z.string().nullish(),
  /** Empty profiles that the server has filled from it. */
  filledProfileIds: z.array(z.number()).default([]),
})

export const materialPushes = {
  /** How the reading of a résumé went. */
  update: { channel: 'material:*', event: 'UPDATE', payload: MaterialUpdate },
} satisfies PushTable
