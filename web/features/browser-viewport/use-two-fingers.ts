import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import { isPinchActive } from '@/web/features/browser-stream'
import type { ScreenPoint } from './input-rules'
import type { usePictureSize } from './use-picture-size'
import type { useScrolling } from './use-scrolling'

interface FingerParts {
  surface: Readonly<Ref<HTMLElement | null>>
  size: ReturnType<typeof usePictureSize>
  scrolling: ReturnType<typeof useScrolling>
  /** One finger presses and drags; with the second one that is over. */
  letGo: () => void
}

/** On a touch screen two fingers do what the wheel does, and what Ctrl and the wheel do. */
export function useTwoFingers({ surface, size, scrolling, letGo }: FingerParts): void {
  let last: (ScreenPoint & { distance: number }) | null = null

  function read({ touches }: TouchEvent) {
    const [one, other] = touches
    if (!one || !other || touches.length !== 2) return null
    return {
      clientX: (one.clientX + other.clientX) / 2,
      clientY: (one.clientY + other.clientY) / 2,
      distance: Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY),
    }
  }

  useEventListener(surface, ['touchstart', 'touchend', 'touchcancel'], (event: TouchEvent) => {
    last = read(event)
    if (last) letGo()
  })
  useEventListener(surface, 'touchmove', async (event: TouchEvent) => {
    const now = read(event)
    const before = last
    if (!now || !before) return
    last = now
    const factor = (size.zoom.value * now.distance) / before.distance
    if (!isPinchActive()) await scrolling.zoomAt(before, factor)
    const [x, y] = [before.clientX - now.clientX, before.clientY - now.clientY]
    scrolling.scroll(now, { x, y })
  })
}
