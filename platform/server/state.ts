import { randomBytes } from 'node:crypto'
import type { Clock } from './clock'

export interface Account {
  uid: number
  phone: string | null
  email: string | null
  nickName: string | null
  inviterUid: number | null
  createdAt: number
  wechat: { openId: string; notifications: boolean } | null
}

export interface Session {
  uid: number
  /** When the phone or the WeChat user behind it was verified. */
  startedAt: number
}

const FIRST_UID = 60001

/** Everything the server remembers; gone when it stops. */
export function createState(clock: Clock) {
  const accounts = new Map<number, Account>()
  const sessions = new Map<string, Session>()
  let lastUid = FIRST_UID

  return {
    accounts,
    /** By login token. */
    sessions,
    /** Job links that were forwarded to the WeChat account, by message. */
    forwardedLinks: new Map<string, string>(),
    addAccount(known: Partial<Account> = {}): Account {
      const account: Account = {
        uid: known.uid ?? ++lastUid,
        phone: null,
        email: null,
        nickName: null,
        inviterUid: null,
        createdAt: clock.now(),
        wechat: null,
        ...known,
      }
      accounts.set(account.uid, account)
      return account
    },
    findAccount: (fits: (account: Account) => boolean) => [...accounts.values()].find(fits),
    /** Answers the token. */
    startSession(uid: number): string {
      const token = newSecret()
      sessions.set(token, { uid, startedAt: clock.now() })
      return token
    },
    /** Answers the tokens that no longer count. */
    endSessions(uid: number): string[] {
      const ended = [...sessions].filter(([, session]) => session.uid === uid)
      for (const [token] of ended) sessions.delete(token)
      return ended.map(([token]) => token)
    },
  }
}

export type ServerState = ReturnType<typeof createState>

/** 43 characters that nobody guesses and that are safe in an address. */
export const newSecret = () => randomBytes(32).toString('base64url')
