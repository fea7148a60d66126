import type { UserActivityPing } from '@/web/model/accounts/notification-settings'

const ACTIVE_FOR = 60_000
const PERIOD = 30_000
const INPUTS = ['pointerdown', 'keydown', 'wheel', 'touchstart'] as const

export type SendPing = (ping: UserActivityPing, signal: AbortSignal) => Promise<unknown>

/**
 * Tells the server that somebody is at the page, so that it need not send a message elsewhere: at
 * most twice a minute, and only while the page is visible and was touched in the last minute.
 */
export function startActivityHeartbeat(page: Document, send: SendPing, now = Date.now): () => void {
  const running = new AbortController()
  const { signal } = running
  let touchedAt = Number.NEGATIVE_INFINITY
  let sentAt = Number.NEGATIVE_INFINITY
  let isSending = false

  async function check(): Promise<void> {
    const isDue = now() - touchedAt < ACTIVE_FOR && now() - sentAt >= PERIOD
    if (signal.aborted || isSending || !isDue || page.visibilityState !== 'visible') return
    sentAt = now()
    isSending = true
    // A ping that fails is not worth a word: the next one follows.
    await send({ active: true }, signal).catch(() => {})
    isSending = false
  }

  const onInput = (event: Event) => {
    if (!event.isTrusted || page.visibilityState !== 'visible') return
    touchedAt = now()
    void check()
  }
  for (const input of INPUTS) page.addEventListener(input, onInput, { passive: true, signal })
  page.addEventListener('visibilitychange', () => void check(), { signal })
  const timer = setInterval(() => void check(), PERIOD)
  return () => {
    running.abort()
    clearInterval(timer)
  }
}
