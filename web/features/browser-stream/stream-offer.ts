import { API_BASE } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import { settings } from '@/web/core/settings'
import { StreamOffer, type StreamMode, type StreamOutcome } from '@/web/model/browsers/page-stream'
import { streamTexts } from './stream-texts'

/** Where one remote browser is reached; its calls and sockets lie below. */
export const taskBrowserEndpoint = (taskId: string) =>
  API_BASE + apiPath`/apply/tasks/${taskId}/browser`

/** The same of the browser that the job assistant uses in a conversation. */
export const coachBrowserEndpoint = (sessionId: string) =>
  API_BASE + apiPath`/coach/sessions/${sessionId}/browser`

/** How to reach the browser's stream. */
export type DirectStreamOffer =
  | { way: 'direct'; url: string }
  /** With what stands for the login in its address. */
  | { way: 'relay'; ticket: string }
  /** `final`: do not retry by yourself. `network`: the request itself failed. */
  | { way: 'unavailable'; message: string; final: boolean; network: boolean }

interface StreamAddress {
  endpoint: string
  mode: StreamMode
  token: string
}

const post = (address: string, token: string, body: object, more: RequestInit) =>
  fetch(address, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    ...more,
  })

/** Asks the server how to reach a browser. Never fails. */
export async function requestDirectStream({
  endpoint,
  mode,
  token,
  automatic,
  timeout = 25_000,
}: StreamAddress & { automatic: boolean; timeout?: number }): Promise<DirectStreamOffer> {
  const unavailable = (message?: string | null, final = false, network = false) => ({
    way: 'unavailable' as const,
    message: streamTexts[mode].worded(message || streamTexts[mode].unavailable),
    final,
    network,
  })
  try {
    const asked = { mode, ...(automatic && { auto: true }) }
    const more: RequestInit = { cache: 'no-store', signal: AbortSignal.timeout(timeout) }
    const response = await post(`${endpoint}/direct`, token, asked, more)
    const answer = await response.json().catch(() => null)
    if (!response.ok || answer?.success !== true) {
      return unavailable(answer?.message, false, answer === null)
    }
    const { url, relay, ticket, message, final } = StreamOffer.parse(answer.result)
    if (url && new URL(url).protocol === 'wss:') return { way: 'direct', url }
    // A server that gives out no tickets takes the login itself.
    return relay ? { way: 'relay', ticket: ticket ?? token } : unavailable(message, final ?? false)
  } catch {
    return unavailable(null, false, true)
  }
}

/** Tells the server how a direct attempt ended, also while the page closes. */
export function reportDirectStreamOutcome(
  { endpoint, mode, token }: StreamAddress,
  outcome: StreamOutcome,
): void {
  if (!token) return
  const ms = Math.min(600_000, Math.max(0, Math.round(outcome.ms)))
  const report = { mode, ...outcome, ms }
  post(`${endpoint}/direct/report`, token, report, { keepalive: true }).catch(() => {})
}

/** The desktop client serves pages under a scheme of its own, to which no socket leads. */
const clientSocketBase = () =>
  document.querySelector<HTMLMetaElement>('meta[name="socket-base"]')?.content

/** The socket through the server. */
export function relayAddress(
  { endpoint, mode, token }: StreamAddress,
  automatic: boolean,
  base = settings.socketBase || clientSocketBase() || location.origin + API_BASE,
): string {
  const address = new URL(base.replace(/\/$/, '') + `${endpoint}/${mode}`.slice(API_BASE.length))
  address.protocol = address.protocol === 'https:' ? 'wss:' : 'ws:'
  address.searchParams.set('token', token)
  if (automatic) address.searchParams.set('auto', '1')
  return address.href
}
