import { useEventListener } from '@vueuse/core'
import type { Ref } from 'vue'
import { isPinchActive } from '@/web/features/browser-stream'
import type { ScreenPoint } from './input-rules'
import type { usePictureSize } from './use-picture-size'
import type { useScrolling } from './use-scrolling'

interface FingerParts {
  surface: Readonly<Ref<HTMLElement | null>>
  size: ReturnType<typeof usePictureSize>
  scroll: ReturnType<typeof useScrolling>['scroll']
  /** One finger presses and drags; with the second one that is over. */
  letGo: () => void
}

/** On a touch screen two fingers do what the wheel does, and what Ctrl and the wheel do. */
export function useTwoFingers({ surface, size, scroll, letGo }: FingerParts): void {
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
  useEventListener(surface, 'touchmove', (event: TouchEvent) => {
    const now = read(event)
    if (!now || !last) return
    if (!isPinchActive()) size.setZoom((size.zoom.value * now.distance) / last.distance)
    scroll(now, { x: last.clientX - now.clientX, y: last.clientY - now.clientY })
    last = now
  })
}
