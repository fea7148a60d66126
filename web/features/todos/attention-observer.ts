import type {
  AttentionObservation,
  ObservationKind,
} from '@/web/model/applications/attention-observation'

const SECOND = 1000
const LOOK_EVERY = 30 * SECOND
const INTERACTION_PAUSE = 5 * SECOND
const INTERACTION_LASTS = 60 * SECOND

export type ObservedBrowser = Pick<AttentionObservation, 'mode'> & {
  state: AttentionObservation['browser']
}

export interface AttentionObserverParts {
  /** Of the to-do; null where the view knows none. */
  attentionId: string | null
  viewId?: string
  /** For a view that goes on counting from one to-do to the next. */
  nextSequence?: () => number
  updatesConnected?: () => boolean
  document: Document
  window: Window
  /** What the view's remote browser is doing now. */
  browser: () => ObservedBrowser
  /** `keepAlive`: the page may be gone before the answer. */
  send: (observation: AttentionObservation, keepAlive: boolean) => Promise<unknown>
  now?: () => number
}

const userActs = ['pointerdown', 'keydown', 'wheel', 'touchstart'] as const
const afterTheEnd = new Set<ObservationKind>(['continue_accepted', 'continue_error'])

/** Tells the server how the user of one view attends to one to-do, until it is stopped. */
export function createAttentionObserver(parts: AttentionObserverParts) {
  const { attentionId, document, window, now = Date.now } = parts
  const viewId = parts.viewId ?? crypto.randomUUID()
  let count = 0
  const nextSequence = parts.nextSequence ?? (() => count++)
  const lastSent = new Map<ObservationKind, number>()
  let lastInteraction = Number.NEGATIVE_INFINITY
  const end = new AbortController()

  const isPageVisible = () => document.visibilityState === 'visible'

  /** The user's acts come in bursts: one of them speaks for all. */
  function isHeldBack(kind: ObservationKind, at: number): boolean {
    if (kind !== 'interaction' && kind !== 'browser_interaction') return false
    lastInteraction = at
    if (at - (lastSent.get(kind) ?? Number.NEGATIVE_INFINITY) < INTERACTION_PAUSE) return true
    lastSent.set(kind, at)
    return false
  }

  function note(kind: ObservationKind): void {
    if (end.signal.aborted && !afterTheEnd.has(kind)) return
    const at = now()
    if (isHeldBack(kind, at)) return
    const visible = !end.signal.aborted && isPageVisible() && kind !== 'leave'
    const { state: browser, mode } = parts.browser()
    const observation: AttentionObservation = {
      eventId: crypto.randomUUID(),
      attentionId,
      viewId,
      sequence: nextSequence(),
      kind,
      clientAttentionKnown: attentionId !== null,
      updatesConnected: parts.updatesConnected?.() ?? true,
      visible,
      focused: visible && document.hasFocus(),
      recentInteraction: visible && at - lastInteraction < INTERACTION_LASTS,
      browser,
      mode,
      sentAt: new Date(at).toISOString(),
    }
    parts.send(observation, !visible).catch(() => {})
  }

  const listening = { passive: true, signal: end.signal }
  for (const act of userActs) {
    const noteAct = (event: Event) => {
      if (event.isTrusted && isPageVisible()) note('interaction')
    }
    // On the way down, where no control of the page can stop it.
    document.addEventListener(act, noteAct, { ...listening, capture: true })
  }
  const noteState = () => note('state')
  document.addEventListener('visibilitychange', noteState, listening)
  for (const change of ['focus', 'blur', 'pageshow'] as const) {
    window.addEventListener(change, noteState, listening)
  }
  window.addEventListener('pagehide', () => note('leave'), listening)
  const timer = setInterval(() => {
    if (isPageVisible()) noteState()
  }, LOOK_EVERY)
  noteState()

  return {
    note,
    /** `leave`: the user has turned to something else. */
    stop(leave: boolean): void {
      if (leave) note('leave')
      clearInterval(timer)
      end.abort()
    },
  }
}

export type AttentionObserver = ReturnType<typeof createAttentionObserver>
