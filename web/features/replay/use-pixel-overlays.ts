import { useIntervalFn } from '@vueuse/core'
import { computed, type ShallowRef, shallowRef, watch } from 'vue'
import {
  type PixelOverlay,
  pixelFrameCandidates,
  placePixelFrames,
  type TimedPixels,
  visiblePixelFrames,
} from '@/web/model/browsers/pixel-overlays'
import type { PixelCapture } from '@/web/model/browsers/recording'
import { pageAddressAt, type TimedEvent } from '@/web/model/browsers/replay-actions'

const REFRESH_EVERY = 250

interface OverlayParts {
  container: Readonly<ShallowRef<HTMLElement | null>>
  events: () => readonly TimedEvent[]
  pixels: () => readonly PixelCapture[] | undefined
  currentTime: () => number
  isOn: () => boolean
}

interface Layer {
  left: number
  top: number
  width: number
  height: number
  pictures: PixelOverlay[]
}

/** The element is still there, and nothing covers its middle. */
function isInView(frame: TimedPixels, page: Window): boolean {
  const x = frame.x + frame.scrollX - page.scrollX + frame.width / 2
  const y = frame.y + frame.scrollY - page.scrollY + frame.height / 2
  const found = page.document.elementFromPoint(x, y)
  return found !== null && ['canvas', 'iframe'].includes(found.localName)
}

/** Pictures of canvases and foreign frames, laid over the replayed page. */
export function usePixelOverlays({ container, events, pixels, currentTime, isOn }: OverlayParts) {
  const layer = shallowRef<Layer | null>(null)
  const candidates = computed(() => pixelFrameCandidates(pixels(), events()[0]?.timestamp))

  function lay(): Layer | null {
    const element = container.value
    const frame = element?.querySelector('iframe')
    const page = frame?.contentWindow
    const start = events()[0]?.timestamp
    if (!element || !frame || !page || start === undefined) return null
    const now = currentTime()
    const shown = visiblePixelFrames(candidates.value, now, pageAddressAt(events(), start + now))
    const box = frame.getBoundingClientRect()
    if (shown.length === 0 || box.width < 1 || box.height < 1) return null
    const around = element.getBoundingClientRect()
    const pictures = placePixelFrames(
      shown.filter((one) => isInView(one, page)),
      {
        scaleX: box.width / (page.innerWidth || box.width),
        scaleY: box.height / (page.innerHeight || box.height),
        scrollX: page.scrollX,
        scrollY: page.scrollY,
      },
    )
    const { width, height } = box
    return { left: box.left - around.left, top: box.top - around.top, width, height, pictures }
  }

  function refresh(): void {
    try {
      layer.value = isOn() && candidates.value.length > 0 ? lay() : null
    } catch {
      // The replayed page is being drawn anew.
      layer.value = null
    }
  }
  const timer = useIntervalFn(refresh, REFRESH_EVERY, { immediate: false })
  watch(isOn, (on) => {
    if (on) timer.resume()
    else timer.pause()
    refresh()
  })

  return { layer, hasCandidates: computed(() => candidates.value.length > 0), refresh }
}
