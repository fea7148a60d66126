import { Emitter } from '@/platform/chromium/events'
import type {
  Cookie,
  CookieEvents,
  CookieFilter,
  Cookies,
  DownloadItem,
  NewCookie,
  Partition,
  SchemeHandler,
} from '@/platform/shell/port'

class MemoryCookies extends Emitter<CookieEvents> implements Cookies {
  #kept: Cookie[] = []

  async list({ url, domain, name }: CookieFilter = {}): Promise<Cookie[]> {
    const host = url === undefined ? undefined : new URL(url).hostname
    return this.#kept.filter(
      (cookie) =>
        (host === undefined || reaches(cookie, host)) &&
        (domain === undefined || reaches({ ...cookie, hostOnly: false }, domain)) &&
        (name === undefined || cookie.name === name),
    )
  }

  async set(wanted: NewCookie): Promise<void> {
    const { url, domain, ...rest } = wanted
    const cookie: Cookie = {
      path: '/',
      secure: false,
      httpOnly: false,
      sameSite: 'unspecified',
      ...rest,
      domain: domain === undefined ? new URL(url).hostname : `.${domain.replace(/^\./, '')}`,
      hostOnly: domain === undefined,
    }
    this.#kept = [...this.#kept.filter((other) => !isSame(other, cookie)), cookie]
    this.emit('changed', cookie, false)
  }

  async remove(url: string, name: string): Promise<void> {
    const gone = await this.list({ url, name })
    this.#kept = this.#kept.filter((cookie) => !gone.includes(cookie))
    for (const cookie of gone) this.emit('changed', cookie, true)
  }

  async flush(): Promise<void> {}

  clear(): void {
    this.#kept = []
  }
}

function reaches(cookie: Cookie, host: string): boolean {
  const domain = cookie.domain.replace(/^\./, '')
  return host === domain || (!cookie.hostOnly && host.endsWith(`.${domain}`))
}

function isSame(one: Cookie, other: Cookie): boolean {
  return one.name === other.name && one.domain === other.domain && one.path === other.path
}

export class MemoryPartition implements Partition {
  readonly cookies = new MemoryCookies()
  readonly schemes = new Map<string, SchemeHandler>()
  allows: (permission: string) => boolean = () => false
  choosePlace: (item: DownloadItem) => Promise<string | null> = async () => null

  constructor(readonly name: string) {}

  handleScheme(scheme: string, handler: SchemeHandler): void {
    this.schemes.set(scheme, handler)
  }

  decidePermissions(allow: (permission: string) => boolean): void {
    this.allows = allow
  }

  onDownload(choose: (item: DownloadItem) => Promise<string | null>): void {
    this.choosePlace = choose
  }

  async clear(): Promise<void> {
    this.cookies.clear()
  }
}
