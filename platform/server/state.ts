import { randomBytes } from 'node:crypto'

export interface Account {
  uid: number
  phone: string | null
}

/** Everything the server remembers; gone when it stops. */
export function createState() {
  return {
    accounts: new Map<number, Account>(),
    /** Login token → account. */
    sessions: new Map<string, number>(),
  }
}

export type ServerState = ReturnType<typeof createState>

/** A secret that nobody guesses: 43 characters safe in an address. */
export const newSecret = () => randomBytes(32).toString('base64url')
