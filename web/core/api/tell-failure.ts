import { markShown, tell } from '@/web/core/failure'
import { wiring } from '@/web/core/wiring'
import type { ApiError } from './api-error'
import { describeFailure, isUnclear } from './api-failure'

export interface FailedRequest {
  method: string
  url: string
  headers?: Record<string, string>
  sessionProbe?: boolean
  aside?: boolean
  /** Said in place of the server's words */
  failure?: string
  /** Time of the first attempt. */
  startedAt: number
  retries: number
}

type ReportedRequest = Pick<FailedRequest, 'method' | 'url' | 'startedAt' | 'retries'>

/** As long as its toast stands. */
const TOLD = 8_000
let writeLostAt = 0

/** A page that asks for more while its write is lost has nothing new to tell. */
function isToldAlready({ kind }: ApiError, { method }: FailedRequest): boolean {
  if (kind !== 'network') return false
  if (method === 'GET') return Date.now() - writeLostAt < TOLD
  writeLostAt = Date.now()
  return false
}

/** What follows from a request that failed for good: a report, the end of a login, a toast. */
export function tellFailure(failure: ApiError, request: FailedRequest): void {
  // Shown or kept quiet on purpose: nobody further on has to speak of it.
  markShown(failure)
  if (failure.kind === 'network') reportNetwork(request)
  if (failure.status === 401 && endExpiredLogin(request) === 'quietly') return
  if (isToldAlready(failure, request)) return
  if (request.aside && failure.status !== 401) return
  const isLoginOver = failure.status === 401
  const isKnown = !isLoginOver && !isUnclear(failure, request.method)
  tell(failure, (isKnown && request.failure) || failure.message, {
    description: describeFailure(failure, request.method),
    // A whole page of requests learns together that the login has ended: one toast speaks for all.
    // What was read and written over a lost line fails together, too.
    id: isLoginOver ? 'login-ended' : failure.kind === 'network' ? 'line-lost' : undefined,
  })
}

/** Told to the server once the network is back, whether or not the user was told. */
export function reportNetwork({ method, url, startedAt, retries }: ReportedRequest): void {
  const elapsedMs = Date.now() - startedAt
  wiring.reportNetworkFailure({ method, url, online: navigator.onLine, elapsedMs, retries })
}

const LOGIN_ATTEMPT = /^\/auth\/(session|verifyCode|sendCode)(?=[?#]|$)/

function endExpiredLogin({ url, headers, sessionProbe }: FailedRequest): 'quietly' | 'aloud' {
  const held = wiring.heldToken()
  const signature = headers?.['Authorization']
  const isHeld = signature === `Bearer ${held}`
  // An answer to an earlier login says nothing about the present one.
  if (!signature || (held && !isHeld) || LOGIN_ATTEMPT.test(url)) return 'aloud'
  if (isHeld) wiring.endLogin()
  // The other requests of a page learn of the end just after the first.
  if (sessionProbe || wiring.isGuestPage()) return 'quietly'
  if (isHeld) wiring.askToLogIn()
  return 'aloud'
}
