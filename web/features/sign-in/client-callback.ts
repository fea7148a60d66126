import { parseUrl } from '@/web/core/parse-url'

const DEFAULT_CALLBACK = 'vandu-client://auth/callback'

/**
 * Where the desktop client waits for its session; null for any other program or site. A query of
 * the caller's own is dropped: it could hand the client a session of the caller's choice.
 */
export function readClientCallback(callback: unknown): string | null {
  if (callback === undefined || callback === null) return DEFAULT_CALLBACK
  const url = typeof callback === 'string' ? parseUrl(callback) : null
  return url?.protocol === 'vandu-client:' ? url.href.replace(/[?#].*$/s, '') : null
}

export const grantAddress = (callback: string, token: string): string =>
  `${callback}?token=${encodeURIComponent(token)}&status=success`

export const refusalAddress = (callback: string, message: string): string =>
  `${callback}?status=error&message=${encodeURIComponent(message)}`

export const cancelAddress = (callback: string): string => `${callback}?status=cancelled`
