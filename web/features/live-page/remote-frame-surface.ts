import type { DomInputAction } from '@/web/model/browsers/dom-input'
import type { PixelFrame } from '@/web/model/browsers/dom-stream'
import { canvasFramePainter, jpegAddress } from './canvas-frame-painter'
import { clampTurn, type PathPoint, thinPath } from './input-rules'

export interface FrameSurfaceParts {
  nodeOf: (id: number) => Node | null
  mayControl: () => boolean
  send: (action: DomInputAction, force?: boolean) => void
  /** A wheel turned with Ctrl. */
  zoom: (event: WheelEvent) => void
  /** Answers whether the key was one of the view's own. */
  takeZoomKey: (event: KeyboardEvent) => boolean
  /** Somebody types where it can't be done. */
  unsupported: () => void
}

interface Surface {
  element: HTMLIFrameElement
  document: Document
  picture: HTMLImageElement
  frame: PixelFrame
  dispose: () => void
}

interface Drag {
  surface: Surface
  gestureId: string
  pointerId: number
  startedAt: number
  points: PathPoint[]
  timer: ReturnType<typeof setTimeout> | undefined
}

const FLUSH = 16
const LINE = 16
const STYLE = `
  html, body { margin: 0; height: 100%; overflow: hidden; background: transparent;
    touch-action: none; user-select: none }
  img { position: absolute; max-width: none; pointer-events: none; user-select: none }`

/** Shows the pages in a mirrored page's frames as pictures, and passes drags and wheel turns on. */
export function remoteFrameSurface(parts: FrameSurfaceParts) {
  const { nodeOf, mayControl, send, zoom, takeZoomKey, unsupported } = parts
  const painter = canvasFramePainter(nodeOf)
  const surfaces = new Map<number, Surface>()
  let frames: PixelFrame[] = []
  let drag: Drag | null = null
  let request = 0

  const scaleOf = ({ element, frame }: Surface) => ({
    x: element.offsetWidth ? frame.width / element.offsetWidth : 1,
    y: element.offsetHeight ? frame.height / element.offsetHeight : 1,
  })
  function pointOf(surface: Surface, { clientX, clientY }: MouseEvent) {
    const scale = scaleOf(surface)
    const { clientLeft, clientTop } = surface.element
    return { x: (clientLeft + clientX) * scale.x, y: (clientTop + clientY) * scale.y }
  }
  const addressOf = ({ frame: { id, frameToken: pixelToken } }: Surface) => ({ id, pixelToken })

  function flush(): void {
    if (!drag) return
    clearTimeout(drag.timer)
    drag.timer = undefined
    const { gestureId, surface, points } = drag
    if (points.length === 0) return
    drag.points = []
    const { pixelToken } = addressOf(surface)
    send({ type: 'pointer', phase: 'move', gestureId, pixelToken, points: thinPath(points) })
  }

  function end(phase: 'up' | 'cancel', event?: PointerEvent): void {
    if (phase === 'up') flush()
    const ended = drag
    // Releasing the capture tells of its loss, which must find nothing to cancel.
    drag = null
    if (!ended) return
    clearTimeout(ended.timer)
    const { surface, gestureId, pointerId, startedAt } = ended
    const { pixelToken } = addressOf(surface)
    const place = event && { ...pointOf(surface, event), t: since(startedAt) }
    send({ type: 'pointer', phase, gestureId, pixelToken, ...place }, true)
    const { body } = surface.document
    if (body?.hasPointerCapture(pointerId)) body.releasePointerCapture(pointerId)
  }
  const cancel = () => end('cancel')
  const since = (start: number) => Math.max(0, Math.round(performance.now() - start))

  function press(surface: Surface, event: PointerEvent): void {
    if (!event.isPrimary || event.button !== 0 || !mayControl()) return
    event.preventDefault()
    cancel()
    const { pointerId } = event
    const gestureId = crypto.randomUUID()
    const startedAt = performance.now()
    drag = { surface, gestureId, pointerId, startedAt, points: [], timer: undefined }
    surface.document.body.setPointerCapture(pointerId)
    const place = pointOf(surface, event)
    send({ type: 'pointer', phase: 'down', gestureId, ...addressOf(surface), ...place })
  }

  function move(event: PointerEvent): void {
    if (event.pointerId !== drag?.pointerId || !mayControl()) return
    event.preventDefault()
    drag.points.push({ ...pointOf(drag.surface, event), t: since(drag.startedAt) })
    drag.timer ??= setTimeout(flush, FLUSH)
  }

  function turn(surface: Surface, event: WheelEvent): void {
    event.preventDefault()
    if (event.ctrlKey) {
      zoom(event)
      return
    }
    const { frameToken: pixelToken, id } = surface.frame
    if (!mayControl() || drag || !pixelToken) return
    const unit = [1, LINE, surface.element.clientHeight][event.deltaMode] ?? 1
    const deltaX = clampTurn(event.deltaX * unit)
    const deltaY = clampTurn(event.deltaY * unit)
    send({ type: 'frameWheel', id, pixelToken, ...pointOf(surface, event), deltaX, deltaY })
  }

  function takeKey(event: KeyboardEvent): void {
    if (takeZoomKey(event)) return
    event.preventDefault()
    if (mayControl()) unsupported()
  }

  function mount(element: HTMLIFrameElement, document: Document, frame: PixelFrame): Surface {
    const style = document.createElement('style')
    style.textContent = STYLE
    document.head.replaceChildren(style)
    const picture = document.createElement('img')
    picture.alt = '远端内嵌网页'
    picture.draggable = false
    picture.src = jpegAddress(frame.image)
    document.body.replaceChildren(picture)

    const listening = new AbortController()
    const surface = { element, document, picture, frame, dispose: () => listening.abort() }
    const options = { capture: true, passive: false, signal: listening.signal }
    const isDragged = ({ pointerId }: PointerEvent) =>
      drag?.surface === surface && drag.pointerId === pointerId
    document.addEventListener('pointerdown', (event) => press(surface, event), options)
    document.addEventListener('pointermove', move, options)
    document.addEventListener(
      'pointerup',
      (event) => {
        if (!isDragged(event)) return
        event.preventDefault()
        end('up', event)
      },
      options,
    )
    for (const name of ['pointercancel', 'lostpointercapture'] as const) {
      document.addEventListener(name, (event) => isDragged(event) && cancel(), options)
    }
    document.addEventListener('click', (event) => event.preventDefault(), options)
    document.addEventListener('wheel', (event) => turn(surface, event), options)
    document.addEventListener('keydown', takeKey, options)
    return surface
  }

  function fit(surface: Surface): void {
    const { picture, element, frame } = surface
    const { clip } = frame
    const scale = scaleOf(surface)
    Object.assign(picture.style, {
      left: `${clip.x / scale.x - element.clientLeft}px`,
      top: `${clip.y / scale.y - element.clientTop}px`,
      width: `${clip.width / scale.x}px`,
      height: `${clip.height / scale.y}px`,
    })
  }

  function unmount(id: number, surface: Surface): void {
    if (drag?.surface === surface) cancel()
    surface.dispose()
    surfaces.delete(id)
  }

  function render(): void {
    cancelAnimationFrame(request)
    const listed = new Map(frames.map((frame) => [frame.id, frame]))
    for (const [id, surface] of surfaces) {
      if (listed.has(id) && surface.element.isConnected) continue
      unmount(id, surface)
      surface.picture.remove()
    }
    let isWaiting = false
    for (const [id, frame] of listed) {
      const element = nodeOf(id) as HTMLIFrameElement | null
      if (element?.localName !== 'iframe') continue
      const document = element.contentDocument
      if (!document?.body) {
        isWaiting = true
        continue
      }
      let surface = surfaces.get(id)
      const isSame =
        surface?.document === document &&
        surface.picture.isConnected &&
        surface.frame.frameToken === frame.frameToken
      if (surface && !isSame) unmount(id, surface)
      if (!surface || !isSame) {
        surface = mount(element, document, frame)
        surfaces.set(id, surface)
      } else if (surface.frame.image !== frame.image) {
        surface.picture.src = jpegAddress(frame.image)
      }
      surface.frame = frame
      fit(surface)
    }
    if (isWaiting) request = requestAnimationFrame(render)
  }

  return {
    update(all: PixelFrame[]): void {
      painter.update(all.filter(({ kind }) => kind === 'canvas'))
      frames = all.filter(({ kind }) => kind !== 'canvas')
      render()
    },
    cancel,
    /** The pictures stay as part of the last picture. */
    stop(): void {
      cancel()
      painter.stop()
      cancelAnimationFrame(request)
      for (const { dispose } of surfaces.values()) dispose()
      surfaces.clear()
    },
  }
}
export type RemoteFrameSurface = ReturnType<typeof remoteFrameSurface>
