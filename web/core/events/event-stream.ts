import { API_BASE } from '@/web/core/api/api-client'
import { storedToken } from '@/web/core/session/login-token'
import { createEventChannels, SseMessage, tellAll, type Unsubscribe } from './event-channels'

/**
 * `open`: for the first time or again, so what was missed meanwhile can be loaded.
 * `message`: something that belongs to no channel.
 */
type Signal = 'open' | 'error' | 'message'

const FIRST_PAUSE = 1_000
const LONGEST_PAUSE = 30_000
const LOGIN_CHANGED = '实时连接的登录状态已变化'
const CLOSED = '实时连接已关闭'

export function createEventStream(open: (address: string) => EventSource) {
  const connectQuietly = () => void connect().catch(() => {})
  const { deliver, isHeard, forgetTimes, forgetListeners, ...subscriptions } =
    createEventChannels(connectQuietly)
  const signals: Record<Signal, Set<(value: unknown) => void>> = {
    open: new Set(),
    error: new Set(),
    message: new Set(),
  }

  let source: EventSource | null = null
  let sourceToken: string | null = null
  let waiting: { resolve: () => void; reject: (reason: Error) => void }[] = []
  let failures = 0
  let retry: ReturnType<typeof setTimeout> | undefined

  const isConnected = () => source?.readyState === EventSource.OPEN

  function close(reason: string): void {
    clearTimeout(retry)
    source?.close()
    source = null
    const rejected = waiting
    waiting = []
    for (const { reject } of rejected) reject(new Error(reason))
  }

  function leaveLogin(reason: string): void {
    close(reason)
    sourceToken = null
    failures = 0
    forgetTimes()
  }

  async function connect(): Promise<void> {
    const token = storedToken()
    if (token !== sourceToken) leaveLogin(LOGIN_CHANGED)
    if (!token) throw new Error('登录后才能建立实时连接')
    if (!source) start(token)
    if (isConnected()) return
    await new Promise<void>((resolve, reject) => waiting.push({ resolve, reject }))
  }

  function start(token: string): void {
    clearTimeout(retry)
    const mine = open(`${API_BASE}/sse?${new URLSearchParams({ token }).toString()}`)
    source = mine
    sourceToken = token
    // A replaced stream may still speak; only the present one is heard.
    mine.addEventListener('open', () => mine === source && opened())
    mine.addEventListener('error', () => mine === source && failed(mine.readyState))
    mine.addEventListener('message', ({ data }) => mine === source && receive(data))
  }

  function opened(): void {
    failures = 0
    for (const { resolve } of waiting) resolve()
    waiting = []
    tellAll(signals.open, undefined)
  }

  function failed(readyState: number): void {
    tellAll(signals.error, undefined)
    // The browser repairs a dropped line by itself, but gives up on a refusal like a gateway's 502.
    if (readyState !== EventSource.CLOSED) return
    close(CLOSED)
    retry = setTimeout(connectQuietly, Math.min(FIRST_PAUSE * 2 ** failures++, LONGEST_PAUSE))
  }

  function receive(data: unknown): void {
    const value = readData(data)
    const message = SseMessage.safeParse(value).data
    if (message) deliver(message)
    else tellAll(signals.message, value)
  }

  return {
    ...subscriptions,
    /** Opens the stream unless it is open. Rejects when it closes first or nobody is signed in. */
    connect,
    isConnected,
    on(signal: Signal, listener: (value: unknown) => void): Unsubscribe {
      signals[signal].add(listener)
      return () => void signals[signal].delete(listener)
    },
    /** To be called when the stored login changed: subscriptions move over to the new one. */
    followLogin(): void {
      if (storedToken() === sourceToken) return
      leaveLogin(LOGIN_CHANGED)
      if (isHeard()) connectQuietly()
    },
    /** Closes the stream and forgets every listener. */
    dispose(): void {
      leaveLogin(CLOSED)
      forgetListeners()
      for (const listeners of Object.values(signals)) listeners.clear()
    },
  }
}

function readData(data: unknown): unknown {
  if (typeof data !== 'string') return data
  try {
    return JSON.parse(data)
  } catch {
    return data
  }
}

/** The page's one stream. */
export const SseService = createEventStream((address) => new EventSource(address))
