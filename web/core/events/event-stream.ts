import { loginMark, storedToken } from '@/web/core/session/login-token'
import { createEventChannels, SseMessage, tellAll, type Unsubscribe } from './event-channels'
import { type Line, type LineEvents, openLine } from './line'
import { ticketAddress } from './line-address'
import { shareLine } from './shared-line'

/**
 * `open`: for the first time or again, so what was missed meanwhile can be loaded.
 * `message`: something that belongs to no channel.
 */
type Signal = 'open' | 'error' | 'message'

const LOGIN_CHANGED = '实时连接的登录状态已变化'
const CLOSED = '实时连接已关闭'

export function createEventStream(open: (token: string, events: LineEvents) => Line) {
  const connectQuietly = () => void connect().catch(() => {})
  const { deliver, isHeard, forgetTimes, forgetListeners, ...subscriptions } =
    createEventChannels(connectQuietly)
  const signals: Record<Signal, Set<(value: unknown) => void>> = {
    open: new Set(),
    error: new Set(),
    message: new Set(),
  }

  let line: Line | null = null
  let lineToken: string | null = null
  let waiting: { resolve: () => void; reject: (reason: Error) => void }[] = []

  const isConnected = () => line?.isOpen() ?? false

  function rejectWaiting(reason: string): void {
    const rejected = waiting
    waiting = []
    for (const { reject } of rejected) reject(new Error(reason))
  }

  function leaveLogin(reason: string): void {
    line?.close()
    line = null
    lineToken = null
    forgetTimes()
    rejectWaiting(reason)
  }

  async function connect(): Promise<void> {
    const token = storedToken()
    if (token !== lineToken) leaveLogin(LOGIN_CHANGED)
    if (!token) throw new Error('登录后才能建立实时连接')
    lineToken = token
    line ??= open(token, { opened, failed, received: receive })
    if (isConnected()) return
    await new Promise<void>((resolve, reject) => waiting.push({ resolve, reject }))
  }

  function opened(): void {
    for (const { resolve } of waiting) resolve()
    waiting = []
    tellAll(signals.open, undefined)
  }

  function failed(isRefused: boolean): void {
    tellAll(signals.error, undefined)
    if (isRefused) rejectWaiting(CLOSED)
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
      if (storedToken() === lineToken) return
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

/** The page's one stream: all tabs of a login share its line. */
export const SseService = createEventStream((token, events) =>
  shareLine(`events:${loginMark(token)}`, events, (own) =>
    openLine(token, own, undefined, ticketAddress),
  ),
)
