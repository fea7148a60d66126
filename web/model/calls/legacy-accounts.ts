import { z } from 'zod'
import type { CallTable } from './call'

const LegacyAccountList = z.object({
  /** The account that the person signs in to; it is one of the accounts. */
  ownerUid: z.number(),
  accounts: z.array(z.object({ uid: z.number(), profiles: z.number(), tasks: z.number() })),
})
export type LegacyAccountList = z.infer<typeof LegacyAccountList>

/** Older accounts of the same person, opened only to be looked at and deleted. */
export const legacyAccountCalls = {
  list: { method: 'GET', path: '/auth/accounts', result: LegacyAccountList },
  /** Signs in to one of them, or back to the account that the person uses. */
  open: {
    method: 'POST',
    path: '/auth/accounts/switch',
    body: z.object({ uid: z.number().int() }),
    result: z.object({ token: z.string().min(1) }),
  },
} satisfies CallTable
