import type { App, ComponentPublicInstance } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import type { NetworkFailure } from '@/web/core/wiring'
import type { ClientErrorReport } from '@/web/model/usage/client-error-report'
import { maskRequestPath, maskShareTokens } from './masking'

/** Best effort: nobody is disturbed by a report that fails. It outlives the page. */
export function reportClientError(report: ClientErrorReport): void {
  try {
    fetch('/api/monitor/client-error', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(report),
      keepalive: true,
    }).catch(() => {})
  } catch {
    // A page that is being torn down may refuse to send.
  }
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** What a thrown value says; anything can be thrown. */
export function errorText(value: unknown): string {
  if (typeof value === 'string') return value
  if (isObject(value) && typeof value['name'] === 'string' && typeof value['message'] === 'string')
    return `${value['name']}: ${value['message']}`
  try {
    return (JSON.stringify(value) ?? String(value)).slice(0, 1000)
  } catch {
    return String(value)
  }
}

const isNetworkError = (value: unknown): boolean =>
  value instanceof ApiError
    ? value.kind === 'network'
    : isObject(value) && value['code'] === 'ERR_NETWORK' && !value['response']

/** WeChat's in-app browser runs scripts of its own in every page, and they fail. */
const isFromWechatScripts = (text: string): boolean =>
  /weixinPostMessageHandlers|WeixinJSBridge/.test(text) ||
  /^\{\s*"serviceId".*"name"\s*:\s*"\w+"\s*\}$/s.test(text)

/** Path and query of the page; without the query where that holds a secret. */
export function reportedPage({ pathname, search }: { pathname: string; search: string }): string {
  const secret = /^\/wechat\/(confirm|entry)\/?$|^\/apply-share\/|^\/apply\/public-shares\//i
  return maskShareTokens(secret.test(pathname) ? pathname : pathname + search).slice(0, 500)
}

function componentName(component: ComponentPublicInstance | null): string {
  const options = component?.$options as Record<string, string | undefined> | undefined
  // The second one is what the compiler makes of the file's name.
  return options?.['name'] ?? options?.['__name'] ?? 'component'
}

export interface ErrorReportParts {
  /** The page is being loaded anew because its code was replaced: what fails now is no fault. */
  isChunkReloading: () => boolean
  /** Loads the page anew if this error calls for it. */
  reloadOnChunkError: (error: unknown) => boolean
  send?: (report: ClientErrorReport) => void
}

export type UidSource = () => number | undefined

const MAX_ERRORS = 10
const MAX_NETWORK_REPORTS = 5

/** The reports of one page load: each failure once, and never more than a few. */
export function createErrorReports(parts: ErrorReportParts) {
  const { isChunkReloading, reloadOnChunkError, send = reportClientError } = parts
  const reported = new Set<string>()
  const reportedNetwork = new Set<string>()
  let uidSource: UidSource = () => undefined

  function report(kind: ClientErrorReport['kind'], value: unknown, source?: string): void {
    if (isNetworkError(value)) return
    const text = errorText(value)
    if (!text || isFromWechatScripts(text)) return
    // Before the limits: a page that has failed often needs its new code all the more.
    if (isChunkReloading() || reloadOnChunkError(value)) return
    if (reported.has(text) || reported.size >= MAX_ERRORS) return
    reported.add(text)
    const stack = isObject(value) && typeof value['stack'] === 'string' ? value['stack'] : ''
    send({
      kind,
      message: maskShareTokens(text).slice(0, 1000),
      stack: maskShareTokens(stack).slice(0, 4000) || undefined,
      source: source ? maskShareTokens(source).slice(0, 500) : undefined,
      page: reportedPage(location),
      uid: uidSource(),
    })
  }

  /** Answers how to stop listening. */
  function installErrorReporting(app: App, uid: UidSource): () => void {
    uidSource = uid
    const listening = new AbortController()
    const { signal } = listening
    const onError = ({ error, message, filename, lineno, colno }: ErrorEvent) => {
      const value: unknown = error ?? message
      if (value) report('error', value, filename && `${filename}:${lineno}:${colno}`)
    }
    window.addEventListener('error', onError, { signal })
    window.addEventListener(
      'unhandledrejection',
      ({ reason }) => report('unhandledrejection', reason),
      { signal },
    )
    const earlier = app.config.errorHandler
    app.config.errorHandler = (error, component, info) => {
      report('component', error, `${componentName(component)} · ${info}`)
      if (earlier) earlier(error, component, info)
      else console.error(error)
    }
    return () => listening.abort()
  }

  function reportNetworkFailure({ method, url, online, elapsedMs, retries }: NetworkFailure): void {
    const message = `接口无响应 ${(method || 'GET').toUpperCase()} ${maskRequestPath(url)}`
    if (reportedNetwork.has(message) || reportedNetwork.size >= MAX_NETWORK_REPORTS) return
    reportedNetwork.add(message)
    const elapsed = elapsedMs === undefined ? '-' : `${Math.max(0, Math.round(elapsedMs))}ms`
    send({
      kind: 'network',
      message: message.slice(0, 1000),
      source: `online=${online} elapsed=${elapsed} retries=${retries}`,
      page: maskShareTokens(location.pathname).slice(0, 500),
      uid: uidSource(),
    })
  }

  return { installErrorReporting, reportNetworkFailure }
}
