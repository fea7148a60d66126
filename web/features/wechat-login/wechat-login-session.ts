import { z } from 'zod'
import { hasControlCharacter } from '@/web/core/entry/dashboard-path'
import { WechatLoginChallenge, type WechatLoginStatus } from '@/web/model/accounts/wechat'

const KEY = 'vandu_wechat_login_challenge'
const LOGIN_PAGE = '/auth'

/** The login page, with its query, that a WeChat flow returns to; '/auth' for anything else. */
export function safeAuthPath(value: unknown): string {
  if (typeof value !== 'string' || value.length > 6_000) return LOGIN_PAGE
  if (value.includes('\\') || hasControlCharacter(value)) return LOGIN_PAGE
  return /^\/(auth|i\/[\w-]+)(\?.*)?$/s.test(value) ? value : LOGIN_PAGE
}

const Resumable = {
  status: z.enum(['WAITING', 'SCANNED', 'CONFIRMED']),
  authPath: z.unknown().transform(safeAuthPath),
}
const WebChallenge = WechatLoginChallenge.omit({ qrUrl: true })
const Stored = z.discriminatedUnion('entry', [
  z.object({ entry: z.literal('qr'), challenge: WechatLoginChallenge, ...Resumable }),
  z.object({ entry: z.literal('web'), challenge: WebChallenge, ...Resumable }),
])

/** A WeChat login under way, which a reload or a hop between pages picks up again. */
export type SavedWechatLogin = {
  status: WechatLoginStatus
  authPath: string
} & (
  | { entry: 'qr'; challenge: WechatLoginChallenge }
  | { entry: 'web'; challenge: z.infer<typeof WebChallenge> }
)

/** Serves where the browser stores nothing. */
let held: SavedWechatLogin | null = null

export function saveWechatLoginSession(login: SavedWechatLogin): void {
  held = { ...login, authPath: safeAuthPath(login.authPath) }
  try {
    sessionStorage.setItem(KEY, JSON.stringify(held))
  } catch {
    // The copy in memory lasts as long as the page.
  }
}

export function restoreWechatLoginSession(): SavedWechatLogin | null {
  try {
    return Stored.parse(JSON.parse(sessionStorage.getItem(KEY) ?? 'null'))
  } catch {
    return held
  }
}

export function clearWechatLoginSession(): void {
  held = null
  try {
    sessionStorage.removeItem(KEY)
  } catch {
    // Nothing was stored either.
  }
}
