import { lineAddress } from './line-address'

export interface LineEvents {
  /** For the first time or again. */
  opened: () => void
  /** `isRefused`: the browser has given up; the line tries anew after a pause. */
  failed: (isRefused: boolean) => void
  received: (data: unknown) => void
}

/** A connection to the server's events, which mends itself until it is closed. */
export interface Line {
  isOpen: () => boolean
  close: () => void
}

const FIRST_PAUSE = 1_000
const LONGEST_PAUSE = 30_000

export function openLine(
  token: string,
  events: LineEvents,
  open = (address: string) => new EventSource(address),
  /** Made anew for every attempt. */
  addressFor: (login: string) => string | Promise<string> = lineAddress,
): Line {
  let source: EventSource | undefined
  let failures = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let isClosed = false

  function start(): void {
    const address = addressFor(token)
    if (typeof address === 'string') listen(address)
    else address.then((ready) => isClosed || listen(ready)).catch(() => isClosed || fail())
  }

  function listen(address: string): void {
    source = open(address)
    source.addEventListener('open', () => {
      if (isClosed) return
      failures = 0
      events.opened()
    })
    source.addEventListener('error', () => isClosed || fail())
    source.addEventListener('message', ({ data }) => isClosed || events.received(data))
  }

  function fail(): void {
    // The browser repairs a dropped line by itself, but gives up on a refusal like a gateway's 502.
    const isRefused = !source || source.readyState === EventSource.CLOSED
    if (isRefused) {
      retry = setTimeout(start, Math.min(FIRST_PAUSE * 2 ** failures++, LONGEST_PAUSE))
    }
    events.failed(isRefused)
  }

  start()
  return {
    isOpen: () => source?.readyState === EventSource.OPEN,
    close(): void {
      isClosed = true
      clearTimeout(retry)
      source?.close()
    },
  }
}
