import { z } from 'zod'

const MOST_BYTES = 64 * 1024
const MOST_ENTRIES = 300
const LONGEST_COOKIE = 16_384
const LONGEST_KEY = 1024
const LONGEST_VALUE = 131_072

/** A cookie as browsers tell it over their protocol. What it doesn't say is as usual. */
export const AccountCookie = z.object({
  name: z.string().min(1),
  value: z.string().max(LONGEST_COOKIE),
  /** With a leading dot unless it is the host's alone. */
  domain: z.string(),
  path: z.string().catch('/'),
  /** Seconds since 1970; -1 for one that ends with the session. */
  expires: z.number().catch(-1),
  httpOnly: z.boolean().catch(false),
  secure: z.boolean().catch(false),
  sameSite: z.enum(['None', 'Lax', 'Strict']).catch('Lax'),
})
export type AccountCookie = z.infer<typeof AccountCookie>

/** What makes a browser logged in to a site. */
export const LoginSnapshot = z.object({
  cookies: z.array(AccountCookie).max(MOST_ENTRIES),
  localStorage: z.record(z.string().max(LONGEST_KEY), z.string().max(LONGEST_VALUE)).default({}),
})
export type LoginSnapshot = z.infer<typeof LoginSnapshot>

export interface Site {
  origin: string
  host: string
}

/** Only over an encrypted line, or on this computer, is a login worth keeping. */
export function siteOf(address: string): Site | null {
  if (!URL.canParse(address)) return null
  const { protocol, origin, hostname } = new URL(address)
  const host = hostname.toLowerCase()
  const isOwn = protocol === 'http:' && ['localhost', '127.0.0.1'].includes(host)
  return protocol === 'https:' || isOwn ? { origin, host } : null
}

/** Whether the cookie is the site's own, not one of all sites of its company. */
export const isOwnCookie = ({ domain }: { domain: string }, { host }: Site): boolean =>
  domain.replace(/^\./, '').toLowerCase() === host

const keyOf = ({ domain, path, name }: AccountCookie) => [domain, path, name].join('\0')

const isWithinSize = (snapshot: LoginSnapshot) =>
  new TextEncoder().encode(JSON.stringify(snapshot)).length <= MOST_BYTES

/** The same state gives the same text. Null when even the cookies are too much. */
export function snapshotOf(
  cookies: readonly AccountCookie[],
  storage: Readonly<Record<string, unknown>>,
): LoginSnapshot | null {
  const fitting = cookies.filter(({ name, value }) => name && value.length <= LONGEST_COOKIE)
  // Of those that share a key the first one stays.
  const known = new Map(fitting.toReversed().map((cookie) => [keyOf(cookie), cookie]))
  const sorted = [...known]
    .toSorted(([one], [other]) => one.localeCompare(other))
    .map(([, cookie]) => cookie)
    .slice(0, MOST_ENTRIES)
  const entries = Object.entries(storage)
    .filter((entry): entry is [string, string] => typeof entry[1] === 'string')
    .filter(([key, value]) => key.length <= LONGEST_KEY && value.length <= LONGEST_VALUE)
    .toSorted((one, other) => (String(one) < String(other) ? -1 : 1))
    .slice(0, MOST_ENTRIES)
  const whole = { cookies: sorted, localStorage: Object.fromEntries(entries) }
  const withoutStorage = { cookies: sorted, localStorage: {} }
  return [whole, withoutStorage].find(isWithinSize) ?? null
}
