import type { DomInputAction } from '@/web/model/browsers/dom-input'
import { formFieldOf, originOf, type PathPoint, thinPath } from './input-rules'

interface DragParts {
  idOf: (node: EventTarget | null) => number | null
  nodeOf: (id: number) => Node | null
  /** How large the page is shown: a hand trembles on the screen, not in the page. */
  scale: () => number
  isInteractive: () => boolean
  send: (action: DomInputAction, force?: boolean) => void
}

interface Gesture {
  gestureId: string
  pointerId: number
  id: number
  start: { x: number; y: number }
  /** Of the start, within the element. */
  offset: { x: number; y: number }
  startedAt: number
  points: PathPoint[]
  hasMoved: boolean
  timer?: ReturnType<typeof setTimeout>
}

const STILL = 5
const FLUSH = 40

/** Drags on a mirrored page. A short wobble stays a click. */
export function createDragGesture({ idOf, nodeOf, scale, isInteractive, send }: DragParts) {
  let gesture: Gesture | null = null
  let swallowsClick = false

  const pointOf = ({ start, offset, startedAt }: Gesture, event: PointerEvent): PathPoint => ({
    x: Math.round(offset.x + event.clientX - start.x),
    y: Math.round(offset.y + event.clientY - start.y),
    t: Math.max(0, Math.round(performance.now() - startedAt)),
  })

  function flush(of: Gesture): void {
    clearTimeout(of.timer)
    delete of.timer
    const points = thinPath(of.points)
    of.points = []
    if (points.length > 0) {
      send({ type: 'pointer', phase: 'move', gestureId: of.gestureId, points })
    }
  }

  /** The browser's next click belongs to the drag. */
  function swallowClick(): void {
    swallowsClick = true
    setTimeout(() => (swallowsClick = false))
  }

  function cancel(): void {
    const ended = gesture
    gesture = null
    clearTimeout(ended?.timer)
    if (!ended?.hasMoved) return
    send({ type: 'pointer', phase: 'cancel', gestureId: ended.gestureId }, true)
    swallowClick()
  }

  function press(event: PointerEvent): void {
    const isMain = event.isPrimary && event.button === 0
    const target = originOf(event)
    const id = idOf(target)
    if (!isMain || !isInteractive() || formFieldOf(target) || id === null) return
    cancel()
    const { x, y } = (nodeOf(id) as Element).getBoundingClientRect()
    const { clientX, clientY, pointerId } = event
    gesture = {
      gestureId: crypto.randomUUID(),
      pointerId,
      id,
      start: { x: clientX, y: clientY },
      offset: { x: clientX - x, y: clientY - y },
      startedAt: performance.now(),
      points: [],
      hasMoved: false,
    }
  }

  function move(event: PointerEvent): void {
    const dragged = gesture
    if (dragged?.pointerId !== event.pointerId) return
    const { start, offset, gestureId, id } = dragged
    if (!dragged.hasMoved) {
      const distance = Math.hypot(event.clientX - start.x, event.clientY - start.y)
      if (distance * scale() < STILL) return
      dragged.hasMoved = true
      ;(event.target as Element).setPointerCapture(event.pointerId)
      const place = { x: Math.round(offset.x), y: Math.round(offset.y) }
      send({ type: 'pointer', phase: 'down', gestureId, id, ...place })
    }
    event.preventDefault()
    dragged.points.push(pointOf(dragged, event))
    dragged.timer ??= setTimeout(() => flush(dragged), FLUSH)
  }

  function release(event: PointerEvent): void {
    const ended = gesture
    if (ended?.pointerId !== event.pointerId) return
    gesture = null
    if (!ended.hasMoved) return
    flush(ended)
    const { gestureId } = ended
    send({ type: 'pointer', phase: 'up', gestureId, ...pointOf(ended, event) }, true)
    swallowClick()
  }

  return {
    cancel,
    /** The page that it was made on has gone. */
    drop(): void {
      clearTimeout(gesture?.timer)
      gesture = null
    },
    swallowsClick: () => swallowsClick,
    listen(document: Document, options: AddEventListenerOptions): void {
      document.addEventListener('pointerdown', press, options)
      document.addEventListener('pointermove', move, options)
      document.addEventListener('pointerup', release, options)
      document.addEventListener(
        'pointercancel',
        ({ pointerId }) => pointerId === gesture?.pointerId && cancel(),
        options,
      )
      document.addEventListener(
        'selectstart',
        (event) => {
          // It comes with the press, long before anybody knows that this is a drag.
          if (gesture) event.preventDefault()
        },
        options,
      )
      document.addEventListener('dragstart', (event) => event.preventDefault(), options)
    },
  }
}
export type DragGesture = ReturnType<typeof createDragGesture>
