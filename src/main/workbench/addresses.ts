/** Where the workbench opens: the job hall of the installed copy. */
export const WORKBENCH_URL = 'vandu://workbench/dashboard/jobs'

/** The packaged client's configuration names the operator's own server in its place. */
export const PRODUCTION_API = 'https://lanzhou.example'

export const WORKBENCH_ORIGIN = 'vandu://workbench'

/** Where people log in, with the way back to the page that they are at. */
export function loginPath(pageUrl: string): string {
  const { pathname, search } = new URL(pageUrl || WORKBENCH_URL)
  const isPrivate = /^\/dashboard(\/|$)/.test(pathname)
  return isPrivate ? `/auth?redirect=${encodeURIComponent(pathname + search)}` : '/auth'
}

/** Whether an address belongs to the workbench at `base`, whatever its path. */
export function sameWorkbench(value: string, base: string): boolean {
  if (!URL.canParse(value) || !URL.canParse(base)) return false
  const [one, other] = [new URL(value), new URL(base)]
  const named = one.username !== '' || one.password !== ''
  return one.protocol === other.protocol && one.host === other.host && !named
}

/** Plain HTTP can be read and changed on its way, except within this computer. */
export function isSecureOrLoopback(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return (
    protocol === 'https:' ||
    (protocol === 'http:' && (hostname === '127.0.0.1' || hostname === 'localhost'))
  )
}
