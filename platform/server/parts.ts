import type { Context, Hono } from 'hono'
import type { Clock } from './clock'
import { Refusal } from './http/envelope'
import type { EventStream } from './http/event-stream'
import type { LoginCodes } from './login-codes'
import type { Materials } from './materials'
import type { RealModel } from './model/real-model'
import type { Account, ServerState, Session } from './state'
import type { Store } from './store'
import type { TaskLife } from './task-life'
import type { Tasks } from './tasks'
import type { Wechat } from './wechat'

/** What a resource's routes stand on. */
export interface ServerParts {
  store: Store
  state: ServerState
  clock: Clock
  events: EventStream
  codes: LoginCodes
  wechat: Wechat
  tasks: Tasks
  life: TaskLife
  materials: Materials
  /** Answers the agents in place of the scripts. */
  realModel: RealModel | undefined
  log: (line: string) => void
  /** The server's own address, once it listens. */
  address: () => string
}

/** Adds calls by hand, with paths below the API's base. */
export type OldResource = (api: Hono, parts: ServerParts) => void

export interface Login {
  account: Account
  session: Session
}

export function findLogin(state: ServerState, token: string): Login | undefined {
  const session = state.sessions.get(token)
  const account = session && state.accounts.get(session.uid)
  return session && account ? { session, account } : undefined
}

export const loginToken = (c: Context) =>
  /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1] ?? ''

/** Refuses a call without a valid login. */
export function currentLogin(c: Context, { state }: Pick<ServerParts, 'state'>): Login {
  const login = findLogin(state, loginToken(c))
  if (!login) throw new Refusal(401, '登录已过期，请重新登录')
  return login
}

export const signedIn = (c: Context, parts: Pick<ServerParts, 'state'>) =>
  currentLogin(c, parts).account
