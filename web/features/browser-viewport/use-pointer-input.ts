import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import type { PageFrameMeta } from '@/web/model/browsers/page-stream'
import type { ScreenPoint } from './input-rules'
import type { PageControl } from './use-page-control'

interface PointerParts {
  control: PageControl
  frame: Readonly<Ref<PageFrameMeta | null>>
  canvas: Readonly<Ref<HTMLCanvasElement | null>>
  /** Where the event lies in the page, in fractions. */
  pointOf: (place: ScreenPoint) => { x: number; y: number }
  focusField: () => void
}

type PointerAction = Extract<PageInputAction, { type: 'pointer' }>

interface Gesture extends Pick<PointerAction, 'gestureId' | 'button' | 'x' | 'y'> {
  pointerId: number
  pageToken: string
  start: { x: number; y: number }
  hasMoved: boolean
}

const STILL = 5
const HOVER_PAUSE = 120
/** Hovering only looks: it waits while anything else is under way. */
const HOVER_BACKLOG = 2
const buttons: Record<number, PointerAction['button']> = { 0: 'left', 2: 'right' }

/** Presses, drags and hovers on the picture. */
export function usePointerInput({ control, frame, canvas, pointOf, focusField }: PointerParts) {
  let gesture: Gesture | null = null
  let lastHover = -Infinity

  function send(phase: PointerAction['phase'], one: Gesture): void {
    const { gestureId, button, x, y, pageToken } = one
    const isRelease = phase === 'up' || phase === 'cancel'
    control.act({ type: 'pointer', phase, gestureId, button, x, y }, { pageToken, isRelease })
  }

  function end(phase: 'up' | 'cancel'): void {
    const ended = gesture
    // Releasing the capture tells of its loss, which must find nothing to cancel.
    gesture = null
    if (!ended) return
    send(phase, ended)
    const target = canvas.value
    if (target?.hasPointerCapture(ended.pointerId)) target.releasePointerCapture(ended.pointerId)
  }
  const letGo = () => end('cancel')

  const own = (event: PointerEvent) => (event.pointerId === gesture?.pointerId ? gesture : null)

  function press(event: PointerEvent): void {
    const button = buttons[event.button]
    if (!control.canInput.value) control.noteLag()
    if (!control.canInput.value || !event.isPrimary || !button || !frame.value) return
    event.preventDefault()
    letGo()
    if (event.pointerType === 'mouse') focusField()
    gesture = {
      gestureId: crypto.randomUUID(),
      pointerId: event.pointerId,
      pageToken: frame.value.pageToken,
      button,
      ...pointOf(event),
      start: { x: event.clientX, y: event.clientY },
      hasMoved: false,
    }
    canvas.value?.setPointerCapture(event.pointerId)
    send('down', gesture)
  }

  function move(event: PointerEvent): void {
    if (!control.canInput.value) return
    const dragged = own(event)
    if (!dragged) {
      // A finger that presses nothing is one of two.
      if (!gesture && event.pointerType !== 'touch') hover(event)
      return
    }
    event.preventDefault()
    const { start } = dragged
    const distance = Math.hypot(event.clientX - start.x, event.clientY - start.y)
    Object.assign(dragged, pointOf(event), { hasMoved: dragged.hasMoved || distance > STILL })
    send('move', dragged)
  }

  function hover(event: PointerEvent): void {
    const isSoon = event.timeStamp - lastHover < HOVER_PAUSE
    if (isSoon || control.backlog() >= HOVER_BACKLOG) return
    lastHover = event.timeStamp
    control.act({ type: 'move', ...pointOf(event) })
  }

  function release(event: PointerEvent): void {
    const released = own(event)
    if (!released) return
    Object.assign(released, pointOf(event))
    // Only a tap opens a phone's keyboard, and only from within its own event.
    if (event.pointerType !== 'mouse' && !released.hasMoved) focusField()
    end('up')
  }

  const lose = (event: PointerEvent) => own(event) && letGo()

  useEventListener(canvas, 'pointerdown', press)
  useEventListener(canvas, 'pointermove', move)
  useEventListener(canvas, 'pointerup', release)
  useEventListener(canvas, ['pointercancel', 'lostpointercapture'], lose)
  useEventListener(canvas, 'contextmenu', (event) => event.preventDefault())
  useEventListener(window, 'blur', letGo)
  useEventListener(document, 'visibilitychange', () => {
    if (document.visibilityState === 'hidden') letGo()
  })

  return { letGo }
}
