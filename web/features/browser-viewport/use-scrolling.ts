import { useEventListener } from '@vueuse/core'
import { nextTick, type Ref } from 'vue'
import { isPinchActive } from '@/web/features/browser-stream'
import type { VisualCaptchaRegion } from '@/web/model/applications/visual-captcha'
import type { PageFrameMeta } from '@/web/model/browsers/page-stream'
import { type ScreenPoint, wheelDelta, wheelPixels } from './input-rules'
import type { PageControl } from './use-page-control'
import type { usePictureSize } from './use-picture-size'
import { zoomStep } from './zoom-steps'

interface ScrollParts {
  control: PageControl
  size: ReturnType<typeof usePictureSize>
  surface: Readonly<Ref<HTMLElement | null>>
  canvas: Readonly<Ref<HTMLElement | null>>
  frame: Readonly<Ref<PageFrameMeta | null>>
  drawnRegion: Readonly<Ref<VisualCaptchaRegion | null>>
  pointOf: (place: ScreenPoint) => { x: number; y: number }
}

const ZOOM_SPEED = 0.01
const LARGEST_ZOOM_TURN = 20

/** The wheel moves the enlarged picture first, then the page in it; with Ctrl it zooms. */
export function useScrolling(parts: ScrollParts) {
  const { control, size, surface, canvas, frame, drawnRegion, pointOf } = parts

  /** Answers what the picture's own scrolling leaves over. */
  function movePicture(x: number, y: number): { x: number; y: number } {
    const element = surface.value
    if (!element) return { x, y }
    const { scrollLeft, scrollTop } = element
    element.scrollLeft += x
    element.scrollTop += y
    const left = {
      x: x - (element.scrollLeft - scrollLeft),
      y: y - (element.scrollTop - scrollTop),
    }
    return { x: Math.abs(left.x) < 1 ? 0 : left.x, y: Math.abs(left.y) < 1 ? 0 : left.y }
  }

  function scroll(place: ScreenPoint, pixels: { x: number; y: number }): void {
    const left = movePicture(pixels.x, pixels.y)
    if (!frame.value || (left.x === 0 && left.y === 0)) return
    if (!control.canInput.value) {
      control.noteLag()
      return
    }
    const { width } = frame.value
    const shownPart = width * (drawnRegion.value?.width ?? 1)
    const scale = shownPart / (size.display.value?.width ?? width)
    const [deltaX, deltaY] = [wheelDelta(left.x * scale), wheelDelta(left.y * scale)]
    if (deltaX || deltaY) control.act({ type: 'wheel', ...pointOf(place), deltaX, deltaY })
  }

  /** What is under the pointer stays there. */
  async function zoomAt({ clientX, clientY }: ScreenPoint, factor: number): Promise<void> {
    const before = canvas.value?.getBoundingClientRect()
    size.setZoom(factor)
    await nextTick()
    const after = canvas.value?.getBoundingClientRect()
    if (!before?.width || !after || !surface.value) return
    const growth = after.width / before.width
    surface.value.scrollLeft += after.left - clientX + (clientX - before.left) * growth
    surface.value.scrollTop += after.top - clientY + (clientY - before.top) * growth
  }

  function zoomMiddle(factor: number): void {
    const {
      left = 0,
      top = 0,
      width = 0,
      height = 0,
    } = surface.value?.getBoundingClientRect() ?? {}
    void zoomAt({ clientX: left + width / 2, clientY: top + height / 2 }, factor)
  }

  function turn(event: WheelEvent): void {
    if (event.ctrlKey) {
      event.preventDefault()
      if (isPinchActive()) return
      const delta = Math.min(LARGEST_ZOOM_TURN, Math.max(-LARGEST_ZOOM_TURN, event.deltaY))
      void zoomAt(event, size.zoom.value * Math.exp(-delta * ZOOM_SPEED))
    } else if (frame.value && surface.value) {
      event.preventDefault()
      const { clientWidth: width, clientHeight: height } = surface.value
      scroll(event, wheelPixels(event, { width, height }))
    }
  }
  useEventListener(surface, 'wheel', turn, { passive: false })

  return {
    scroll,
    zoomAt,
    stepZoom: (direction: 1 | -1) =>
      zoomMiddle(zoomStep(size.zoom.value, direction, size.largest.value)),
    resetZoom: () => zoomMiddle(1),
  }
}
