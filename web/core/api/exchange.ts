import { ApiError, type ApiFailureKind } from './api-error'
import { readRefusal } from './api-failure'

export interface HttpRequest {
  method: string
  url: string
  params?: object
  /** A form or bytes go as they are, anything else as JSON. */
  data?: unknown
  headers?: Record<string, string>
  signal?: AbortSignal
  /** Milliseconds, until the whole answer is here. */
  timeout?: number
  responseType?: 'blob'
  /** Goes on when the page closes; browsers refuse it for more than 64 KB. */
  keepalive?: boolean
}

export interface HttpAnswer {
  status: number
  body: unknown
}

const titles: Partial<Record<ApiFailureKind, string>> = {
  cancelled: '请求已取消',
  timeout: '请求超时',
}

/** One request and its answer. Whatever is no success rejects with an `ApiError`. */
export async function exchange(request: HttpRequest): Promise<HttpAnswer> {
  const { signal, timeout = 10_000, responseType, keepalive = false } = request
  const stop = new AbortController()
  const abort = () => stop.abort()
  const timer = setTimeout(abort, timeout)
  signal?.addEventListener('abort', abort)
  if (signal?.aborted) abort()

  let kind: ApiFailureKind = 'broken'
  try {
    const made = makeRequest(request, stop.signal)
    kind = 'network'
    const response = await fetch(made, { keepalive })
    // A line that breaks in the middle of an answer is told like a slow one.
    kind = 'timeout'
    const body = responseType ? await response.blob() : readText(await response.text())
    if (response.ok) return { status: response.status, body }
    throw await readRefusal(response.status, body)
  } catch (error) {
    if (error instanceof ApiError) throw error
    if (stop.signal.aborted) kind = signal?.aborted ? 'cancelled' : 'timeout'
    throw new ApiError(titles[kind] ?? titleOf(kind, error), { kind, cause: error })
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}

function titleOf(kind: ApiFailureKind, error: unknown): string {
  if (kind === 'network') return navigator.onLine ? '网络连接失败' : '网络已断开'
  return error instanceof Error ? error.message : '请求失败'
}

function makeRequest({ method, url, params, data, headers }: HttpRequest, signal: AbortSignal) {
  const isPlain = data instanceof FormData || data instanceof Blob || data === undefined
  const address = new URL(url, location.href)
  for (const [name, value] of Object.entries(params ?? {}) as [string, unknown][]) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item !== undefined && item !== null) address.searchParams.append(name, String(item))
    }
  }
  return new Request(address, {
    method,
    headers: isPlain ? headers : { 'Content-Type': 'application/json', ...headers },
    body: isPlain ? data : JSON.stringify(data),
    signal,
  })
}

function readText(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
