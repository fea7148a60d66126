import { safeHttpUrl } from '@/web/model/safe-http-url'

/** The link as it is shown and applied to; null for one that leads nowhere or carries a login. */
export function usableJobLink(value: unknown): string | null {
  const href = safeHttpUrl(value)
  if (!href) return null
  const { username, password } = new URL(href)
  return username || password ? null : href
}
