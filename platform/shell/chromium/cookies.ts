import { Emitter } from '@/platform/chromium/events'
import type { Params, Session } from '@/platform/chromium/protocol'
import type {
  Cookie,
  CookieEvents,
  CookieFilter,
  Cookies,
  NewCookie,
  SameSite,
} from '@/platform/shell/port'

/** The browser reports no changes of cookies, so they are compared with the last look. */
const LOOK_MS = 4000
const AFTER_LOAD_MS = 250

interface BrowserCookie {
  name: string
  value: string
  domain: string
  path: string
  expires: number
  httpOnly: boolean
  secure: boolean
  session: boolean
  sameSite?: string
  partitionKey?: unknown
}

const SAME_SITE: Record<string, SameSite> = { None: 'no_restriction', Lax: 'lax', Strict: 'strict' }
const TO_SAME_SITE = {
  no_restriction: 'None',
  lax: 'Lax',
  strict: 'Strict',
  unspecified: undefined,
}

export class ChromiumCookies extends Emitter<CookieEvents> implements Cookies {
  #known = new Map<string, Cookie>()
  #look: Promise<void> = Promise.resolve()
  #soon: NodeJS.Timeout | undefined

  /** `session`: any page of the partition; `isAlive`: there is one at all; `isAwake`: one that does anything. */
  constructor(
    readonly session: () => Promise<Session>,
    readonly isAlive: () => boolean,
    isAwake: () => boolean,
  ) {
    super()
    setInterval(() => isAwake() && this.listens('changed') && void this.look(), LOOK_MS).unref()
  }

  async list(filter: CookieFilter = {}): Promise<Cookie[]> {
    const session = await this.session()
    const { cookies } = filter.url
      ? await session.send('Network.getCookies', { urls: [filter.url] })
      : await session.send('Network.getAllCookies')
    return (cookies as BrowserCookie[])
      .filter((cookie) => cookie.partitionKey === undefined)
      .map(fromBrowser)
      .filter(({ name, domain }) => {
        const isNamed = filter.name === undefined || name === filter.name
        return isNamed && (filter.domain === undefined || isWithin(domain, filter.domain))
      })
  }

  async set(cookie: NewCookie): Promise<void> {
    const { expirationDate: expires, sameSite = 'unspecified', ...rest } = cookie
    const wanted: Params = { ...rest, expires, sameSite: TO_SAME_SITE[sameSite] }
    const { url, name, domain = new URL(url).hostname, path = '/' } = cookie
    const key = keyOf({ name, domain, path })
    const session = await this.session()
    const { success } = await session.send('Network.setCookie', wanted).catch((error: unknown) => {
      // A page that goes somewhere else just now writes nothing: the next look tells of the cookie again.
      this.#known.delete(key)
      throw error
    })
    if (success === false) throw new Error(`The cookie ${name} was refused`)
    // The site may write it anew before the next look, which must not take that for the old one.
    this.#known.delete(key)
    void this.look()
  }

  async remove(url: string, name: string): Promise<void> {
    await (await this.session()).send('Network.deleteCookies', { url, name })
    void this.look()
  }

  async flush(): Promise<void> {
    // The first look may set cookies again through its listeners, the second waits for those.
    await this.look()
    await this.look()
  }

  /** Pages set most cookies while they load. */
  lookSoon(): void {
    if (!this.listens('changed')) return
    clearTimeout(this.#soon)
    this.#soon = setTimeout(() => void this.look(), AFTER_LOAD_MS).unref()
  }

  look(): Promise<void> {
    this.#look = this.#look.then(() => this.#compare()).catch(() => {})
    return this.#look
  }

  async #compare(): Promise<void> {
    if (!this.isAlive()) return
    const found = new Map((await this.list()).map((cookie) => [keyOf(cookie), cookie]))
    const before = this.#known
    this.#known = found
    for (const [key, cookie] of before) if (!found.has(key)) this.emit('changed', cookie, true)
    for (const [key, cookie] of found) {
      if (!isSame(before.get(key), cookie)) this.emit('changed', cookie, false)
    }
  }
}

function fromBrowser(cookie: BrowserCookie): Cookie {
  const { name, value, domain, path, secure, httpOnly, sameSite = '' } = cookie
  return {
    name,
    value,
    domain,
    path,
    secure,
    httpOnly,
    hostOnly: !domain.startsWith('.'),
    sameSite: SAME_SITE[sameSite] ?? 'unspecified',
    ...(!cookie.session && { expirationDate: cookie.expires }),
  }
}

function isWithin(domain: string, wanted: string): boolean {
  const [own, whole] = [domain, wanted].map((text) => text.replace(/^\./, ''))
  return own === whole || Boolean(own?.endsWith(`.${whole}`))
}

function keyOf({ name, domain, path }: Pick<Cookie, 'name' | 'domain' | 'path'>): string {
  return JSON.stringify([name, domain, path])
}

function isSame(one: Cookie | undefined, other: Cookie): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}
