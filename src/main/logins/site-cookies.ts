import type { Cookie, NewCookie, Partition } from '@/platform/shell'
import { type AccountCookie, isOwnCookie, type Site } from '@/web/model/accounts/site-login'

const KEPT_SECONDS = 30 * 24 * 60 * 60

const toAccountWords = { no_restriction: 'None', lax: 'Lax', strict: 'Strict', unspecified: 'Lax' }
const fromAccountWords = { None: 'no_restriction', Lax: 'lax', Strict: 'strict' } as const

export function toAccount(cookie: Cookie): AccountCookie {
  const { name, value, domain, path, secure, httpOnly, expirationDate: expires = -1 } = cookie
  const sameSite = toAccountWords[cookie.sameSite] as AccountCookie['sameSite']
  return {
    name,
    value,
    domain,
    path: path || '/',
    expires,
    httpOnly,
    secure,
    // Browsers refuse it otherwise.
    sameSite: sameSite === 'None' && !secure ? 'Lax' : sameSite,
  }
}

export function fromAccount(cookie: AccountCookie, origin: string, now: number): NewCookie {
  const { name, value, domain, path, secure, httpOnly, sameSite, expires } = cookie
  const scheme = secure ? 'https:' : new URL(origin).protocol
  return {
    url: `${scheme}//${domain.replace(/^\./, '')}${path}`,
    name,
    value,
    path,
    secure,
    httpOnly,
    sameSite: fromAccountWords[sameSite],
    ...(domain.startsWith('.') && { domain }),
    expirationDate: expires > 0 ? expires : Math.floor(now / 1000) + KEPT_SECONDS,
  }
}

export async function listOwn({ cookies }: Partition, site: Site): Promise<Cookie[]> {
  return (await cookies.list({ domain: site.host })).filter((cookie) => isOwnCookie(cookie, site))
}

/** A cookie that the browser refuses is left out. */
export async function replaceOwn(
  { cookies }: Partition,
  { origin }: Site,
  old: readonly Cookie[],
  fresh: readonly AccountCookie[],
  now: number,
): Promise<void> {
  const gone = old.map(({ path, name }) => cookies.remove(origin + (path || '/'), name))
  await Promise.allSettled(gone)
  await Promise.allSettled(fresh.map((one) => cookies.set(fromAccount(one, origin, now))))
}
