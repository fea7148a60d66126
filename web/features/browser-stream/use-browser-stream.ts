import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import { storedToken } from '@/web/core/session/login-token'
import { browserAsleepText } from '@/web/model/browsers/page-input'
import { type StreamMode, type StreamOutcome, StreamSignal } from '@/web/model/browsers/page-stream'
import { readJson } from '@/web/model/read-json'
import { createPendingResults, type InputOutcome } from './pending-results'
import { relayAddress, reportDirectStreamOutcome, requestDirectStream } from './stream-offer'
import { streamTexts } from './stream-texts'

export type BrowserHealth = 'connecting' | 'ready' | 'disconnected' | 'error' | 'paused'

export interface BrowserStreamParts {
  mode: StreamMode
  /** Where the browser is reached. A new one connects anew. */
  endpoint: () => string
  /** Without one, the stored login. */
  token?: () => string | undefined
  /** A new value asks for the picture again where there is none. */
  wakeKey?: () => unknown
  /** A connection begins: what belonged to the last one is over. */
  begin: () => void
  opened?: () => void
  receive: (data: unknown) => void
}

const SILENCE = 8_000
const SERVICE_RESTART = 1012
const RESTART_PAUSE = 300
const RESTART_GRACE = 5_000
const HEARTBEAT_CHECK = 5_000
const HEARTBEAT_LOST = 15_000
const LONGEST_PAUSE = 10_000
/** Failures in a row that the user need not know of. */
const QUIET_FAILURES = 5

/**
 * The connection to one remote browser: asks for the way there, comes back after a failure, and gives
 * up only where the server says so. The view calls `connect` once it is there, and `arrived` whenever
 * it shows something new.
 */
export function useBrowserStream(parts: BrowserStreamParts) {
  const { mode, endpoint, token, begin, opened, receive } = parts
  const texts = streamTexts[mode]
  const fence = createFence()
  const results = createPendingResults()

  const isLive = ref(false)
  const wasLive = ref(false)
  const alert = ref('')
  const said = ref('')
  const isReconnecting = ref(false)
  const isRestarting = ref(false)
  const isWaking = ref(false)

  let socket: WebSocket | null = null
  let failures = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let grace: ReturnType<typeof setTimeout> | undefined
  let lastHeard = 0
  let hasHeartbeat = false

  const isOpen = () => socket?.readyState === WebSocket.OPEN

  function drop(reason: string): void {
    clearTimeout(retry)
    const dropped = socket
    socket = null
    dropped?.close(1000, reason)
    results.giveUp()
  }

  async function connect(automatic = false): Promise<void> {
    if (!automatic) failures = 0
    drop('reconnect')
    const current = fence.enter()
    isLive.value = false
    isReconnecting.value = automatic
    alert.value = ''
    hasHeartbeat = false
    begin()

    const address = { endpoint: endpoint(), mode, token: token?.() ?? storedToken() ?? '' }
    const startedAt = performance.now()
    const attempt = failures
    const report = (outcome: Omit<StreamOutcome, 'ms' | 'attempt'>) =>
      reportDirectStreamOutcome(address, {
        ...outcome,
        ms: performance.now() - startedAt,
        attempt,
      })

    const offer = await requestDirectStream({ ...address, automatic })
    if (!current()) return
    if (offer.way === 'unavailable') {
      if (offer.network) report({ outcome: 'failed', stage: 'request' })
      fail(offer.message, !offer.final)
    } else if (offer.way === 'direct') open(offer.url, current, report)
    else open(relayAddress({ ...address, token: offer.ticket }, automatic), current)
  }

  /** `report` is told how an attempt without the server in between ends. */
  function open(
    address: string,
    current: () => boolean,
    report?: (outcome: Omit<StreamOutcome, 'ms' | 'attempt'>) => void,
  ): void {
    let own: WebSocket
    try {
      own = new WebSocket(address)
    } catch {
      fail(texts.unopened, true)
      return
    }
    own.binaryType = 'arraybuffer'
    socket = own
    lastHeard = Date.now()
    let wasHeard = false
    let isSilent = false
    let farewell: { message: string; final: boolean } | undefined

    const silence = report && setTimeout(hangUp, SILENCE)
    function hangUp() {
      if (wasHeard || socket !== own) return
      isSilent = true
      own.close()
    }

    own.addEventListener('open', () => {
      if (current()) opened?.()
    })
    own.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (!current()) return
      if (!wasHeard) report?.({ outcome: 'connected' })
      wasHeard = true
      lastHeard = Date.now()
      if (typeof data !== 'string') {
        receive(data)
        return
      }
      const message = readJson(data)
      const signal = StreamSignal.safeParse(message).data
      if (signal && 'message' in signal) signal.message = texts.worded(signal.message ?? '')
      if (!signal) receive(message)
      else if (signal.t === 'result') results.take(signal)
      else if (signal.t === 'closed') farewell = signal
      else if (signal.t === 'said') said.value = signal.text
      else hasHeartbeat = true
    })
    own.addEventListener('close', ({ code }) => {
      clearTimeout(silence)
      if (!current()) return
      socket = null
      results.giveUp()
      if (!wasHeard) {
        report?.({ outcome: 'failed', stage: isSilent ? 'silent' : 'socket', code })
      }
      if (code === SERVICE_RESTART) followRestart()
      else fail(farewell?.message || texts.closed, !farewell?.final)
    })
  }

  function retryAfter(pause: number): void {
    clearTimeout(retry)
    retry = setTimeout(() => void connect(true), pause)
  }

  function fail(message: string, retries: boolean): void {
    isLive.value = false
    isReconnecting.value = retries
    const isQuiet = retries && failures < QUIET_FAILURES
    alert.value = isQuiet ? '' : retries ? texts.stillTrying(message) : message
    if (retries) retryAfter(Math.min(1_000 * 2 ** failures++, LONGEST_PAUSE))
  }

  /** The server is back at once: nobody needs to be told. */
  function followRestart(): void {
    isRestarting.value = true
    clearTimeout(grace)
    grace = setTimeout(() => (isRestarting.value = false), RESTART_GRACE)
    isLive.value = false
    retryAfter(RESTART_PAUSE)
  }

  function wake(): void {
    isWaking.value = true
    void connect()
  }

  watch(endpoint, () => void connect())
  watch(
    () => parts.wakeKey?.(),
    () => {
      if (!isLive.value || alert.value) wake()
    },
  )
  useEventListener(document, 'visibilitychange', () => {
    const isAsleep = !isLive.value && alert.value === browserAsleepText
    if (document.visibilityState === 'visible' && isAsleep) wake()
  })
  watch([isLive, alert], () => {
    if (isLive.value || alert.value) isWaking.value = false
  })

  const heartbeats = setInterval(() => {
    const isLost = hasHeartbeat && Date.now() - lastHeard > HEARTBEAT_LOST
    if (isLost && isLive.value && document.visibilityState === 'visible') void connect(true)
  }, HEARTBEAT_CHECK)

  onScopeDispose(() => {
    fence.enter()
    clearInterval(heartbeats)
    clearTimeout(grace)
    drop('unmount')
  })

  return {
    isLive,
    alert,
    /** What the page has told its user, until they have read it. */
    said,
    isReconnecting,
    isRestarting,
    isWaking,
    health: computed<BrowserHealth>(() => {
      if (alert.value === browserAsleepText) return 'paused'
      if (alert.value) return 'error'
      if (isLive.value) return 'ready'
      return wasLive.value ? 'disconnected' : 'connecting'
    }),
    connect,
    isOpen,
    /** Something of this connection is shown now. */
    arrived(): void {
      isLive.value = isOpen()
      if (!isLive.value) return
      wasLive.value = true
      isReconnecting.value = false
      failures = 0
    },
    /** The picture is of no use until the user connects anew. */
    spoil(message: string): void {
      isLive.value = false
      alert.value = message
    },
    /** Until the present connection ends. */
    whileConnected: () => fence.join(),
    send(message: object): void {
      if (isOpen()) socket?.send(JSON.stringify(message))
    },
    nextNumber: results.next,
    /** Sends an input under its number and waits for the browser's answer. */
    ask(
      write: (seq: number) => object,
      patience: number,
      number?: number,
    ): Promise<InputOutcome | null> {
      if (!isOpen()) return Promise.resolve(null)
      const { seq, outcome } = results.expect(patience, number)
      socket?.send(JSON.stringify(write(seq)))
      return outcome
    },
  }
}
export type BrowserStream = ReturnType<typeof useBrowserStream>
