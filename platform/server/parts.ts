import type { Context, Hono } from 'hono'
import type { Clock } from './clock'
import { Refusal } from './envelope'
import type { EventStream } from './event-stream'
import type { Account, ServerState } from './state'

/** What a resource's routes stand on. */
export interface ServerParts {
  state: ServerState
  clock: Clock
  events: EventStream
  log: (line: string) => void
}

/** One resource: adds its calls, with paths below the API's base. */
export type Resource = (api: Hono, parts: ServerParts) => void

export function loginToken(c: Context): string {
  return /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1] ?? ''
}

export function findAccount(state: ServerState, token: string): Account | undefined {
  const uid = state.sessions.get(token)
  return uid === undefined ? undefined : state.accounts.get(uid)
}

/** The account that calls; without a valid login the call is refused. */
export function signedIn(c: Context, { state }: Pick<ServerParts, 'state'>): Account {
  const account = findAccount(state, loginToken(c))
  if (!account) throw new Refusal(401, '登录已过期，请重新登录')
  return account
}
