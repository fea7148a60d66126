import { useElementSize } from '@vueuse/core'
import { computed, type Ref, ref, watch } from 'vue'
import { attachPinchZoom, type BrowserStream } from '@/web/features/browser-stream'
import type { VisualCaptchaRegion } from '@/web/model/applications/visual-captcha'
import type { PageFrameMeta, PageStreamRequest } from '@/web/model/browsers/page-stream'
import { clampZoom, largestZoom } from './zoom-steps'

interface SizeParts {
  stream: BrowserStream
  surface: Readonly<Ref<HTMLElement | null>>
  frame: Readonly<Ref<PageFrameMeta | null>>
  drawnRegion: Readonly<Ref<VisualCaptchaRegion | null>>
}

/** Less holds a part of a page in a size that can be read. */
const ROOM_FOR_A_PAGE = 560

/** How large the picture is on the screen, and how sharp it has to come for that. */
export function usePictureSize({ stream, surface, frame, drawnRegion }: SizeParts) {
  const zoom = ref(1)
  // With its scrollbars: they must not make the picture smaller, and so go away again.
  const room = useElementSize(surface, undefined, { box: 'border-box' })
  const part = computed(() => drawnRegion.value ?? { width: 1, height: 1 })

  const isNarrow = computed(() => {
    const isWholePage = drawnRegion.value === null
    return isWholePage && room.width.value > 0 && room.width.value < ROOM_FOR_A_PAGE
  })
  const whole = computed(() => {
    const [width, height] = [room.width.value, room.height.value]
    if (!frame.value || !width || !height) return null
    const aspect = (frame.value.width * part.value.width) / (frame.value.height * part.value.height)
    return { width: Math.min(width, height * aspect), aspect }
  })
  const display = computed(() => {
    if (!whole.value) return null
    const shown = Math.round(whole.value.width * zoom.value)
    return { width: shown, height: Math.round(shown / whole.value.aspect) }
  })
  const largest = computed(() => {
    const { width = 0 } = frame.value ?? {}
    return largestZoom(whole.value && width ? whole.value.width / (width * part.value.width) : 1)
  })

  const wantedWidth = computed(() => {
    const width = display.value?.width ?? room.width.value
    return Math.round((width * (window.devicePixelRatio || 1)) / part.value.width)
  })
  let toldWidth = 0
  function tellWidth(): void {
    const maxWidth = wantedWidth.value
    if (maxWidth <= 0 || !stream.isOpen()) return
    toldWidth = maxWidth
    const follows = isNarrow.value && { follows: true as const }
    stream.send({ t: 'config', maxWidth, frameAck: true, ...follows } satisfies PageStreamRequest)
  }
  watch(wantedWidth, (width) => {
    if (width !== toldWidth) tellWidth()
  })

  const setZoom = (factor: number) => void (zoom.value = clampZoom(factor, largest.value))
  watch(surface, (element, _, onCleanup) => {
    if (element) onCleanup(attachPinchZoom(element, () => zoom.value, setZoom))
  })

  return {
    zoom,
    setZoom,
    largest,
    /** There is room for a part of the page only. */
    isNarrow,
    /** Of the room for the picture; a keyboard on the screen takes some of it. */
    roomHeight: room.height,
    display,
    tellWidth,
  }
}
