import type { Cookie, DownloadItem, NewCookie, Partition } from '@/platform/shell'

const LOGIN_KEPT_SECONDS = 30 * 24 * 60 * 60

export interface SessionParts {
  /** Asks the user for a place; null gives the download up. */
  askForPlace: (question: { title: string; fileName: string }) => Promise<string | null>
  /** In milliseconds. */
  now?: () => number
}

/** The rules of every storage partition; each partition gets them once. */
export function createConfigureSession({ askForPlace, now = Date.now }: SessionParts) {
  const configured = new WeakSet<Partition>()
  /** The workbench's partition holds its login elsewhere. */
  return function configureSession(partition: Partition, { hasLogins = true } = {}): void {
    if (configured.has(partition)) return
    configured.add(partition)
    partition.decidePermissions((permission) => permission === 'clipboard-sanitized-write')
    partition.onDownload(({ fileName }: DownloadItem) =>
      askForPlace({ title: '保存下载文件', fileName }),
    )
    if (hasLogins) keepLogins(partition, now)
  }
}

/** Recruiting sites keep logins in cookies that would end with the session; they get 30 days. */
export function keepLogins({ cookies }: Partition, now: () => number): void {
  cookies.on('changed', (cookie, removed) => {
    if (removed || cookie.expirationDate !== undefined) return
    // A cookie that cannot be written again simply ends with the session.
    cookies.set(lasting(cookie, now())).catch(() => {})
  })
}

function lasting(cookie: Cookie, now: number): NewCookie {
  const { name, value, domain, hostOnly, path, secure, httpOnly, sameSite } = cookie
  const host = domain.replace(/^\./, '')
  return {
    url: `${secure ? 'https' : 'http'}://${host}${path || '/'}`,
    name,
    value,
    ...(!hostOnly && { domain }),
    path,
    secure,
    httpOnly,
    sameSite,
    expirationDate: Math.floor(now / 1000) + LOGIN_KEPT_SECONDS,
  }
}
