import type { Context, MiddlewareHandler } from 'hono'
import type { Session } from '@/platform/server/accounts/kinds'
import type { ServerParts } from '@/platform/server/parts'
import { serverErrorCodes } from '@/web/model/error-codes'
import { Refusal } from './envelope'

/** The place that the tickets of event streams open. */
export const EVENTS = 'events'

const expired = () => new Refusal(401, '登录已过期，请重新登录')

/** What a caller shows to be let in; empty when there is nothing. */
export const bearerOf = ({ headers }: Request): string =>
  /^Bearer (.+)$/.exec(headers.get('Authorization') ?? '')?.[1] ?? ''

export const findLogin = (c: Context, { accounts }: ServerParts): Session | undefined =>
  accounts.findSession(bearerOf(c.req.raw))

/** Refuses a call without a valid login. */
export function currentLogin(c: Context, parts: ServerParts): Session {
  const session = findLogin(c, parts)
  if (!session) throw whyEnded(parts.accounts.deletedAccount(bearerOf(c.req.raw)))
  return session
}

function whyEnded(uid: number | undefined): Refusal {
  if (uid === undefined) return expired()
  const code = serverErrorCodes.ACCOUNT_DELETED
  return new Refusal(401, '账号已注销', { code, more: { uid } })
}

/** An event stream cannot carry headers, so the login comes in the address, or a ticket for it. */
export function eventStreamRoute({ accounts, events }: ServerParts) {
  return (c: Context) => {
    const token = c.req.query('token') ?? ''
    const session = accounts.findByTicket(EVENTS, token) ?? accounts.findSession(token)
    if (!session) throw expired()
    return events.serve(c, session)
  }
}

/** Whether a version such as 1.4.0 comes before another. */
export function isOlder(version: string, than: string): boolean {
  return version.localeCompare(than, 'en', { numeric: true }) < 0
}

/** Desktop clients name their version with every call. */
export const versionCheck =
  ({ state }: ServerParts): MiddlewareHandler =>
  async (c, next) => {
    const version = c.req.header('X-Vandu-Desktop-Version')
    if (version && isOlder(version, state.oldestClient)) {
      throw new Refusal(426, '客户端版本过旧，请更新后继续')
    }
    return next()
  }
