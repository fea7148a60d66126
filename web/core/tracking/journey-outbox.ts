import { storedToken } from '@/web/core/session/login-token'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { createDurableEventQueue } from './event-queue'

export interface HeldLogin {
  /** Unknown until the user's record has been loaded. */
  uid?: number
  token: string | null
}

const RETRY_AFTER = 30_000

/** An event of an account waits until that account is the one signed in, here and in storage. */
function signFor(event: TrackingEvent, { uid, token }: HeldLogin): Record<string, string> {
  if (event.uid === undefined) return {}
  const isOwner = uid === event.uid && token !== null && token === storedToken()
  if (!isOwner) throw new Error('Waiting for the original account')
  return { Authorization: `Bearer ${token}` }
}

async function post(event: TrackingEvent, login: HeldLogin): Promise<unknown> {
  const headers = { 'Content-Type': 'application/json', ...signFor(event, login) }
  const body = JSON.stringify(event)
  const reply = await fetch('/api/tracking', { method: 'POST', headers, body, keepalive: true })
  // Refused for good: sending it again would not help.
  if (reply.status >= 400 && reply.status < 500 && reply.status !== 429) return null
  if (!reply.ok) throw new Error('Tracking delivery pending')
  return reply.json().catch(() => null)
}

/** The page's outbox for journey events. It lives as long as the page. */
export function createJourneyOutbox(login: () => HeldLogin) {
  const queue = createDurableEventQueue({
    storage: () => localStorage,
    schedule: (retry) => void setTimeout(retry, RETRY_AFTER),
    send: (event) => post(event, login()),
  })
  const flush = () => void queue.flush()
  window.addEventListener('online', flush)
  window.addEventListener('pageshow', flush)
  flush()
  return queue
}
