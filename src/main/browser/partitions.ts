import type { Cookie, DownloadItem, FileQuestion, NewCookie, Partition } from '@/platform/shell'

const LOGIN_KEPT_SECONDS = 30 * 24 * 60 * 60

export interface SessionParts {
  /** Asks the user for a place; null gives the download up. */
  askForPlace: (question: FileQuestion) => Promise<string | null>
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
    partition.onDownload((item) => {
      const question = { title: '保存下载文件', fileName: item.fileName }
      return askForPlace(hasLogins ? { ...question, ...offer(item) } : question)
    })
    if (hasLogins) keepLogins(partition, now)
  }
}

/** Which site wants its user to have a file, and how large it is. */
function offer({ page, url, size }: DownloadItem): Pick<FileQuestion, 'occasion' | 'page'> {
  const { host } = new URL(page.url.startsWith('http') ? page.url : url)
  return { page, occasion: `${host} 提供了一个文件${size > 0 ? `，${sizeText(size)}` : ''}` }
}

function sizeText(bytes: number): string {
  const units: [least: number, unit: string][] = [
    [1e9, 'gigabyte'],
    [1e6, 'megabyte'],
    [1e3, 'kilobyte'],
  ]
  const [least, unit] = units.find(([smallest]) => bytes >= smallest) ?? [1, 'byte']
  const format = { style: 'unit', unit, maximumFractionDigits: 1 } as const
  return new Intl.NumberFormat('zh-CN', format).format(bytes / least)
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
