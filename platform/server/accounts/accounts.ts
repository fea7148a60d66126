import { createHash, randomBytes } from 'node:crypto'
import type { z } from 'zod'
import type { Clock } from '@/platform/server/clock'
import type { Store } from '@/platform/server/store'
import type { Account, accountKinds, Session } from './kinds'

type KnownAccount = Partial<z.input<(typeof accountKinds)['accounts']['schema']>>

/** 43 characters that nobody guesses and that are safe in an address. */
export const newSecret = () => randomBytes(32).toString('base64url')

const sessionId = (token: string) => createHash('sha256').update(token).digest('base64url')

/** Who may sign in, and who has. */
export function createAccounts({ accounts, sessions, nextId }: Store, clock: Clock) {
  return {
    add({ id = nextId(), ...known }: KnownAccount = {}): Account {
      return accounts.put({ id, uid: id, createdAt: clock.now(), ...known })
    },
    findBy: (fits: (account: Account) => boolean) => accounts.all().find(fits),
    /** Answers the token. */
    signIn(uid: number): string {
      const token = newSecret()
      sessions.put({ id: sessionId(token), uid, startedAt: clock.now() })
      return token
    },
    findSession: (token: string): Session | undefined => sessions.find(sessionId(token)),
    signOut(uid: number) {
      for (const session of sessions.of(uid)) sessions.drop(session)
    },
  }
}

export type Accounts = ReturnType<typeof createAccounts>
