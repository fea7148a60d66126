import { createHash, randomBytes } from 'node:crypto'
import type { z } from 'zod'
import type { Clock } from '@/platform/server/clock'
import type { Store } from '@/platform/server/store'
import { EVERYBODY } from '@/platform/server/store/records'
import type { Account, accountKinds, Session } from './kinds'

type KnownAccount = Partial<z.input<(typeof accountKinds)['accounts']['schema']>>

/** 43 characters that nobody guesses and that are safe in an address. */
export const newSecret = () => randomBytes(32).toString('base64url')

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const UNUSED_ENDS_AFTER = 30 * DAY

const sessionId = (token: string) => createHash('sha256').update(token).digest('base64url')

/** Who may sign in, and who has. */
export function createAccounts(store: Store, clock: Clock) {
  const { accounts, sessions, deletedLogins, nextId } = store
  /** What each opens, and for which login. */
  const tickets = new Map<string, { place: string; session: string }>()
  /** By token: logins of the server's own, for what it runs in an account's place. */
  const lent = new Map<string, Session>()

  return {
    add({ id = nextId(), ...known }: KnownAccount = {}): Account {
      return accounts.put({ id, uid: id, createdAt: clock.now(), ...known })
    },
    findBy: (fits: (account: Account) => boolean) => accounts.all().find(fits),
    /** All accounts of the person whose account this is: the one they sign in to and older ones. */
    family({ uid, ownerUid }: Account) {
      const owner = ownerUid ?? uid
      const members = accounts.all().filter((one) => one.uid === owner || one.ownerUid === owner)
      return { ownerUid: owner, members }
    },
    /** Answers the token. */
    signIn(uid: number): string {
      const token = newSecret()
      sessions.put({ id: sessionId(token), uid, startedAt: clock.now() })
      return token
    },
    /** The login that a token proves; one that nobody has used for long is over. */
    findSession(token: string): Session | undefined {
      const own = lent.get(token)
      if (own) return own
      const session = sessions.find(sessionId(token))
      if (!session) return undefined
      const now = clock.now()
      const unused = now - (session.usedAt ?? session.startedAt)
      if (unused < DAY) return session
      if (unused < UNUSED_ENDS_AFTER) return sessions.change(session, { usedAt: now })
      sessions.drop(session)
      return undefined
    },
    /** With all that belongs to the account. Whoever still shows one of its logins learns why. */
    remove(uid: number): void {
      const logins = sessions.of(uid)
      store.forget(uid)
      for (const { id } of logins) deletedLogins.put({ id, uid: EVERYBODY, account: uid })
    },
    /** The account that a login has ended with. */
    deletedAccount: (token: string) => deletedLogins.find(sessionId(token))?.account,
    endSession: (session: Session) => sessions.drop(session),
    /** Shows for a minute, in the address of that one place, that the login's owner asks. */
    ticketFor(place: string, { id: session }: Session): string {
      const ticket = newSecret()
      tickets.set(ticket, { place, session })
      clock.after(MINUTE, () => tickets.delete(ticket))
      return ticket
    },
    findByTicket(place: string, ticket: string): Session | undefined {
      const known = tickets.get(ticket)
      return known?.place === place ? sessions.find(known.session) : undefined
    },
    isOpen: ({ id }: Session): boolean => sessions.find(id) !== undefined,
    /** A login that is written down nowhere and ends with the work that it is for. */
    lend(uid: number) {
      const token = newSecret()
      lent.set(token, { id: sessionId(token), uid, startedAt: clock.now() })
      return { token, end: () => void lent.delete(token) }
    },
    signOut(uid: number) {
      for (const session of sessions.of(uid)) sessions.drop(session)
    },
  }
}

export type Accounts = ReturnType<typeof createAccounts>
