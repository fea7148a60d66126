import { TrackingEvent } from '@/web/model/usage/tracking-event'
import { reduceJourneyEvent } from './journey-events'

const PREFIX = 'vandu_journey_event:'
const AHEAD = 5 * 60 * 1000
const LIFE = 7 * 24 * 60 * 60 * 1000
const GROUP = 5

export interface EventQueueParts {
  storage: () => Storage
  /** Runs the given retry later. */
  schedule: (retry: () => void) => void
  /** Rejects when the event has to be kept and sent again. */
  send: (event: TrackingEvent) => Promise<unknown>
  now?: () => number
}

/** Usage events that survive a reload: each is stored until the server has answered for it. */
export function createDurableEventQueue(parts: EventQueueParts) {
  const { storage, schedule, send, now = Date.now } = parts
  const inFlight = new Map<string, Promise<unknown>>()
  let isRetryPlanned = false

  function quietly<Result>(act: () => Result): Result | null {
    try {
      return act()
    } catch {
      return null
    }
  }

  async function run(key: string, event: TrackingEvent): Promise<unknown> {
    try {
      await Promise.resolve()
      const answer = await send(event)
      quietly(() => storage().removeItem(key))
      return answer
    } catch {
      planRetry()
      return null
    } finally {
      inFlight.delete(key)
    }
  }

  function attempt(key: string, event: TrackingEvent): Promise<unknown> {
    const running = inFlight.get(key) ?? run(key, event)
    inFlight.set(key, running)
    return running
  }

  function planRetry(): void {
    if (isRetryPlanned) return
    isRetryPlanned = true
    schedule(() => {
      isRetryPlanned = false
      void flush()
    })
  }

  function readWaiting(key: string): TrackingEvent | null {
    const event = quietly(() => TrackingEvent.parse(JSON.parse(storage().getItem(key) ?? '')))
    const age = now() - Date.parse(String(event?.metadata?.['timestamp']))
    const isWaiting = event && key === PREFIX + event.eventId && age >= -AHEAD && age <= LIFE
    return isWaiting ? event : null
  }

  /** Sends what earlier attempts and earlier pages left behind, a few at a time. */
  async function flush(): Promise<void> {
    const keys = quietly(() => Object.keys(storage())) ?? []
    const waiting: [string, TrackingEvent][] = []
    for (const key of keys.filter((name) => name.startsWith(PREFIX))) {
      const event = readWaiting(key)
      if (event) waiting.push([key, event])
      else quietly(() => storage().removeItem(key))
    }
    for (let i = 0; i < waiting.length; i += GROUP) {
      const group = waiting.slice(i, i + GROUP)
      // One group after the other, so that a long absence does not flood the server.
      await Promise.all(group.map(([key, event]) => attempt(key, event)))
    }
  }

  function deliver(given: TrackingEvent): Promise<unknown> {
    const event = { ...given, eventId: given.eventId ?? crypto.randomUUID() }
    const key = PREFIX + event.eventId
    quietly(() => storage().setItem(key, JSON.stringify(reduceJourneyEvent(event))))
    return attempt(key, event)
  }

  return { deliver, flush }
}
