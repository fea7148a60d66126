import { z } from 'zod'
import { LoginSnapshot, siteOf } from '@/web/model/accounts/site-login'
import { CountInt } from '@/web/model/field-types'
import type { CallTable } from './call'

const Origin = z.string().refine((text) => siteOf(text)?.origin === text, '网站地址无效')
/** Another one after each change, in whatever way the server tells them apart. */
const revision = z.union([z.number(), z.string()])
/** A server that doesn't count has nothing. */
const count = CountInt.catch(0)
const consent = z.literal(true)

const at = '/apply/browser-session'

/** The account's logins to recruiting sites. Reading or writing one names the revision that is known. */
export const siteLoginCalls = {
  status: {
    method: 'POST',
    path: `${at}/status`,
    body: z.object({ origin: Origin }),
    result: z.object({ revision, cookieCount: count, storageCount: count }),
  },
  read: {
    method: 'POST',
    path: `${at}/export`,
    body: z.object({ origin: Origin, revision, consent }),
    result: z.object({ snapshot: LoginSnapshot }),
  },
  save: {
    method: 'POST',
    path: `${at}/import`,
    body: z.object({ origin: Origin, revision, consent, snapshot: LoginSnapshot }),
    heavy: true,
    result: z.object({ revision }),
  },
} satisfies CallTable
