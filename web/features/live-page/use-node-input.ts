import { onScopeDispose } from 'vue'
import {
  type BrowserStream,
  createBrowserInputQueue,
  isUserGestureAction,
} from '@/web/features/browser-stream'
import type { DomInputAction } from '@/web/model/browsers/dom-input'
import type { DomStreamRequest } from '@/web/model/browsers/dom-stream'
import { mergeBrowserActions, mergeKey } from './input-rules'

interface InputParts {
  stream: BrowserStream
  /** Names the page that is mirrored; empty while there is none. */
  pageToken: () => string
  isInteractive: () => boolean
  interacted: () => void
  failed: () => void
}

interface NodeInput {
  action: DomInputAction
  seq: number
  pageToken: string
  isCurrent: () => boolean
}
type Scroll = Extract<DomInputAction, { type: 'scroll' }>

const PATIENCE = 8_000
const SCROLL_PAUSE = 45
const values = new Set(['input', 'select', 'check'])

/** Sends what the user does on mirrored elements, in its order and one at a time. */
export function useNodeInput(parts: InputParts) {
  const { stream, pageToken, isInteractive, interacted, failed } = parts
  const clientId = crypto.randomUUID()
  /** The newest action of each element: what the page tells of an older one is out of date. */
  const latest = { scroll: new Map<number, number>(), value: new Map<number, number>() }
  const scrolls = new Map<number, { action: Scroll; timer: ReturnType<typeof setTimeout> }>()

  let lastSeq = 0
  /** The last action when something was told: what comes later may show that it is over. */
  let toldAfter = 0
  function tell(message: string): void {
    stream.alert.value = message
    toldAfter = lastSeq
  }

  const queue = createBrowserInputQueue<NodeInput>(deliverBrowserAction, (last, next) => ({
    ...next,
    action: mergeBrowserActions(last.action, next.action),
  }))

  function flushScrolls(): void {
    for (const [id, { action, timer }] of scrolls) {
      clearTimeout(timer)
      scrolls.delete(id)
      sendBrowserAction(action)
    }
  }

  /** `force`: it goes its way even when many wait, for no button may stay pressed. */
  function sendBrowserAction(action: DomInputAction, force = false): void {
    if (!isInteractive() || !pageToken()) return
    // What is clicked lies where the page has been scrolled to.
    if (action.type !== 'scroll') flushScrolls()
    const seq = stream.nextNumber()
    lastSeq = seq
    const input = { action, seq, pageToken: pageToken(), isCurrent: stream.whileConnected() }
    const key = mergeKey(action)
    if (!queue.enqueue(input, key && `${input.pageToken} ${key}`, force)) {
      tell('操作过于密集，请稍候重试。')
      forgetValue(action)
      return
    }
    if (action.type === 'scroll') latest.scroll.set(action.id, seq)
    else if ('id' in action && action.id && values.has(action.type))
      latest.value.set(action.id, seq)
  }

  /** The field shows what the page will never get: only the page knows what it really holds. */
  function forgetValue({ type }: DomInputAction): void {
    if (values.has(type)) void stream.connect(true)
  }

  const requestOf = ({ pageToken: token, seq, action }: NodeInput) =>
    ({ t: 'input', pageToken: token, clientId, seq, action }) satisfies DomStreamRequest

  async function deliverBrowserAction(input: NodeInput): Promise<void> {
    const { action, seq, pageToken: token, isCurrent } = input
    const isWanted = () => isCurrent() && token === pageToken()
    if (!isWanted()) return
    if (!isInteractive()) {
      forgetValue(action)
      return
    }
    if (isUserGestureAction(action)) interacted()
    const outcome = await stream.ask(() => requestOf(input), PATIENCE, seq)
    if (!outcome || !isWanted()) return
    if (outcome.ok) {
      if (seq > toldAfter) stream.alert.value = ''
      return
    }
    tell(outcome.message)
    failed()
  }

  function dropScrolls(): void {
    for (const { timer } of scrolls.values()) clearTimeout(timer)
    scrolls.clear()
  }
  onScopeDispose(dropScrolls)

  return {
    sendBrowserAction,
    /** The view is being left: what waits for earlier answers goes without them. */
    sendWaiting(): void {
      const isDue = isInteractive()
      for (const input of queue.takeWaiting())
        if (isDue && input.isCurrent()) stream.send(requestOf(input))
    },
    /** Shown until something is done that works. */
    tell,
    /** A burst is sent once, where it has come to. */
    scroll(action: Scroll): void {
      const { timer = setTimeout(() => flushScroll(action.id), SCROLL_PAUSE) } =
        scrolls.get(action.id) ?? {}
      scrolls.set(action.id, { action, timer })
    },
    dropScrolls,
    /** Whether the view has done something newer with the element since. */
    isOutdated(kind: 'scroll' | 'value', id: number, sender?: string, seq = 0): boolean {
      if (kind === 'scroll' && scrolls.has(id)) return true
      return sender === clientId && (latest[kind].get(id) ?? 0) > seq
    },
    /** Whether it is due to the last thing that was done here. */
    isNewest: (sender?: string, seq?: number) => sender === clientId && seq === lastSeq,
    /** Another page is mirrored, whose elements have the same numbers. */
    forget(): void {
      dropScrolls()
      latest.scroll.clear()
      latest.value.clear()
    },
  }

  function flushScroll(id: number): void {
    const pending = scrolls.get(id)
    scrolls.delete(id)
    if (pending) sendBrowserAction(pending.action)
  }
}
export type NodeSender = ReturnType<typeof useNodeInput>
