import { ApiError } from '@/web/core/api/api-error'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'

/** Who has seen the job: an event is never reported under another login. */
export interface Identity {
  uid: number
  token: string
}

export type DropReason =
  | 'identity_changed'
  | 'queue_full'
  | 'expired'
  | 'invalid'
  | 'attempts_exhausted'
  | 'disposed'

export interface RecommendationQueueParts {
  /** Null while nobody is signed in. */
  identity: () => Identity | null
  canSend?: () => boolean
  /** Resolves once the server has confirmed the event. */
  send: (event: RecommendationEvent, identity: Identity, signal: AbortSignal) => Promise<void>
  onDrop: (event: RecommendationEvent, reason: DropReason, attempts: number) => void
  now?: () => number
  setTimer?: (pass: () => void, delay: number) => unknown
  clearTimer?: (timer: unknown) => void
}

interface QueuedRecommendationEvent {
  key: string
  identity: Identity
  event: RecommendationEvent
  attempts: number
  nextAt: number
  expiresAt: number
  /** While it is on its way. */
  controller?: AbortController
}

/** Of a waiting event, and of the memory that one was confirmed. */
const LIFE = 5 * 60_000
const MOST_QUEUED = 500
const MOST_CONFIRMED = 2000
const MOST_IN_FLIGHT = 4
const SHORTEST_TIMER = 250
/** Before each further attempt; after the last one there is none. */
const RETRY_DELAYS = [500, 1500, 4000, 10_000, 30_000]

const isSame = (a: Identity | null, b: Identity | null) =>
  a?.uid === b?.uid && a?.token === b?.token

/** The server does not want the event, now or later. */
function isRefusal(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false
  const { status } = error
  return status >= 400 && status < 500 && status !== 408 && status !== 429
}

/** The first key of a map or set, which is its oldest. */
const oldestOf = <Key>(keys: Iterable<Key>): Key | undefined => keys[Symbol.iterator]().next().value

/**
 * Reports what users did with recommended jobs, each thing once, and never bothers them: what cannot
 * be delivered within five minutes is dropped.
 */
export function createRecommendationEventQueue({
  identity,
  canSend = () => true,
  send,
  onDrop,
  now = () => Date.now(),
  setTimer = (pass, delay) => setTimeout(pass, delay),
  clearTimer = (timer) => clearTimeout(timer as number),
}: RecommendationQueueParts) {
  /** In the order of their coming. */
  const queued = new Map<string, QueuedRecommendationEvent>()
  /** Until when each confirmed event counts as a repetition. */
  const confirmed = new Map<string, number>()
  let known: Identity | null = null
  let timer: unknown
  let isDisposed = false

  function drop(entry: QueuedRecommendationEvent, reason: DropReason): void {
    if (queued.get(entry.key) !== entry) return
    queued.delete(entry.key)
    entry.controller?.abort()
    onDrop(entry.event, reason, entry.attempts)
  }

  function dropAll(reason: DropReason): void {
    for (const entry of queued.values()) drop(entry, reason)
    confirmed.clear()
  }

  function checkIdentity(): Identity | null {
    const current = identity()
    if (!isSame(current, known)) dropAll('identity_changed')
    known = current && { ...current }
    return known
  }

  function enqueue(event: RecommendationEvent): void {
    if (isDisposed) return
    const owner = checkIdentity()
    if (!owner) {
      onDrop(event, 'identity_changed', 0)
      return
    }
    const key = [owner.uid, event.runId, event.jobId, event.event].join(':')
    const time = now()
    if (queued.has(key) || (confirmed.get(key) ?? 0) > time) return
    const oldest = queued.size >= MOST_QUEUED && queued.get(oldestOf(queued.keys())!)
    if (oldest) drop(oldest, 'queue_full')
    queued.set(key, {
      key,
      identity: owner,
      event: { ...event },
      attempts: 0,
      nextAt: time,
      expiresAt: time + LIFE,
    })
    flush()
  }

  /** Sends what is due; a forced pass does not wait out the pauses between attempts. */
  function flush({ force = false } = {}): void {
    clearTimer(timer)
    if (isDisposed) return
    const owner = checkIdentity()
    forgetOld(now())
    if (owner && canSend()) startSends(now(), force)
    schedule(now())
  }

  function forgetOld(time: number): void {
    for (const [key, until] of confirmed) if (until <= time) confirmed.delete(key)
    for (const entry of queued.values()) if (entry.expiresAt <= time) drop(entry, 'expired')
  }

  function startSends(time: number, force: boolean): void {
    const entries = [...queued.values()]
    const waiting = entries.filter(({ controller }) => !controller)
    const free = MOST_IN_FLIGHT - (entries.length - waiting.length)
    const due = waiting.filter(({ nextAt }) => force || nextAt <= time)
    for (const entry of due.slice(0, free)) void deliver(entry)
  }

  function schedule(time: number): void {
    if (queued.size === 0) return
    const turns = [...queued.values()].map(({ controller, nextAt, expiresAt }) =>
      !controller && canSend() && nextAt > time ? Math.min(nextAt, expiresAt) : expiresAt,
    )
    timer = setTimer(flush, Math.max(SHORTEST_TIMER, Math.min(...turns) - time))
  }

  async function deliver(entry: QueuedRecommendationEvent): Promise<void> {
    entry.controller = new AbortController()
    entry.attempts++
    try {
      await send(entry.event, entry.identity, entry.controller.signal)
      settle(entry, confirm)
    } catch (error) {
      settle(entry, () => retry(entry, error))
    }
    entry.controller = undefined
    flush()
  }

  /** A late answer says nothing about an entry that has been dropped, or about another login. */
  function settle(
    entry: QueuedRecommendationEvent,
    next: (entry: QueuedRecommendationEvent) => void,
  ) {
    if (queued.get(entry.key) !== entry) return
    if (isSame(identity(), entry.identity)) next(entry)
    else drop(entry, 'identity_changed')
  }

  function confirm({ key }: QueuedRecommendationEvent): void {
    queued.delete(key)
    confirmed.set(key, now() + LIFE)
    if (confirmed.size > MOST_CONFIRMED) confirmed.delete(oldestOf(confirmed.keys())!)
  }

  function retry(entry: QueuedRecommendationEvent, error: unknown): void {
    const delay = RETRY_DELAYS[entry.attempts - 1]
    if (isRefusal(error)) drop(entry, 'invalid')
    else if (delay === undefined) drop(entry, 'attempts_exhausted')
    else entry.nextAt = now() + delay
  }

  return {
    enqueue,
    flush,
    pendingCount: () => queued.size,
    dispose(): void {
      isDisposed = true
      clearTimer(timer)
      dropAll('disposed')
    },
  }
}

export type RecommendationEventQueue = ReturnType<typeof createRecommendationEventQueue>
