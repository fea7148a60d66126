import type { AuthOutcome } from '@/web/core/wiring'
import { type ClientEnvironment, type ClientKind, detectClientKind } from './client-kind'
import { maskRequestPath } from './masking'

export interface ApiSample {
  path: string
  method: string
  ms: number
  /** 0 without an answer. */
  status: number
}

export interface WebPerfState {
  apis: ApiSample[]
  /** The report has been made; nothing is recorded afterwards. */
  sent: boolean
  fcp?: number
  lcp?: number
  auth?: { ms: number; wait: number; outcome: AuthOutcome }
  startToken?: string
}

export interface PerfEnvironment {
  route: string
  early: boolean
  navigation?: PerformanceNavigationTiming
  connection?: { effectiveType?: string; rtt?: number }
}

const MAX_SAMPLES = 40
const REPORT_AFTER = 20_000

export const normalizeApiPath = (path: string): string =>
  maskRequestPath(path)
    .replace(/^\/api(?=\/)/, '')
    .slice(0, 120)

function readNavigation(entry: PerformanceNavigationTiming) {
  const { secureConnectionStart: tls, connectEnd } = entry
  const round = Math.round
  return {
    type: entry.type,
    dns: round(entry.domainLookupEnd - entry.domainLookupStart),
    connect: round(connectEnd - entry.connectStart),
    tls: tls > 0 ? round(connectEnd - tls) : 0,
    ttfb: round(entry.responseStart),
    download: round(entry.responseEnd - entry.responseStart),
    domInteractive: round(entry.domInteractive),
    domContentLoaded: round(entry.domContentLoadedEventEnd),
    ...(entry.loadEventEnd > 0 && { load: round(entry.loadEventEnd) }),
    transferSize: entry.transferSize,
  }
}

function summarise(samples: ApiSample[]) {
  const slowest = samples.toSorted((a, b) => b.ms - a.ms)
  // Nearest rank, from the slow end.
  const percentile = (share: number) =>
    slowest[slowest.length - Math.ceil(slowest.length * share)]?.ms
  return {
    count: samples.length,
    p50: percentile(0.5),
    p90: percentile(0.9),
    max: slowest[0]?.ms,
    failed: samples.filter(({ status }) => status === 0 || status >= 500).length,
    slowest: slowest.slice(0, 5),
  }
}

export function buildWebPerfReport(state: WebPerfState, environment: PerfEnvironment) {
  const { route, early, navigation, connection } = environment
  const { effectiveType: type, rtt } = connection ?? {}
  const whole = (ms?: number) => (ms === undefined ? undefined : Math.round(ms))
  return {
    v: 1,
    client: 'web',
    route,
    ...(early && { early }),
    ...((type !== undefined || rtt !== undefined) && { net: { type, rtt } }),
    ...(navigation && { nav: readNavigation(navigation) }),
    fcp: whole(state.fcp),
    lcp: whole(state.lcp),
    auth: state.auth,
    ...(state.apis.length > 0 && { api: summarise(state.apis) }),
  }
}

export type WebPerfReport = ReturnType<typeof buildWebPerfReport>

export const withClientKind = (
  report: WebPerfReport,
  environment: ClientEnvironment,
): WebPerfReport & ClientKind => ({ ...report, ...detectClientKind(environment) })

function observe(type: string, take: (entries: PerformanceEntryList) => void): void {
  try {
    new PerformanceObserver((list) => take(list.getEntries())).observe({ type, buffered: true })
  } catch {
    // This browser does not measure it.
  }
}

/** The performance record of one page load, reported once. */
export function createWebPerf() {
  const state: WebPerfState = { apis: [], sent: false }

  function recordApiTiming(method: string, path: string, ms: number, status: number): void {
    if (state.sent || state.apis.length >= MAX_SAMPLES || !path) return
    const sample = normalizeApiPath(path)
    // The reports' own requests say nothing of the product.
    if (sample.startsWith('/tracking')) return
    const name = (method || 'GET').toUpperCase()
    state.apis.push({ path: sample, method: name, ms: Math.round(ms), status })
  }

  /** Only the login the page starts with is timed. */
  function markAuthStart(token: string | null): void {
    if (token) state.startToken ??= token
  }

  function recordAuthTiming(token: string, outcome: AuthOutcome, startedAt: number): void {
    if (state.sent || state.auth || !token || token !== state.startToken) return
    const now = performance.now()
    state.auth = { ms: Math.round(now), wait: Math.round(now - startedAt), outcome }
    delete state.startToken
  }

  function observeWebPerf(send: (report: WebPerfReport) => void, route: () => string): void {
    if (typeof PerformanceObserver === 'undefined') return
    observe('paint', (entries) => {
      state.fcp ??= entries.find(({ name }) => name === 'first-contentful-paint')?.startTime
    })
    observe('largest-contentful-paint', (entries) => {
      state.lcp = entries.at(-1)?.startTime
    })

    const make = (early: boolean) => {
      if (state.sent) return
      state.sent = true
      clearTimeout(timer)
      try {
        const [entry] = performance.getEntriesByType('navigation')
        const navigation = entry as PerformanceNavigationTiming | undefined
        const { connection } = navigator as { connection?: PerfEnvironment['connection'] }
        send(buildWebPerfReport(state, { route: route(), early, navigation, connection }))
      } catch {
        // A page that is closing may refuse; the report is not worth more.
      }
    }
    const timer = setTimeout(() => make(false), REPORT_AFTER)
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') make(true)
    })
    window.addEventListener('pagehide', () => make(true))
  }

  return { recordApiTiming, markAuthStart, recordAuthTiming, observeWebPerf }
}
