import { useElementSize } from '@vueuse/core'
import { computed, type Ref, ref, watch } from 'vue'
import { attachPinchZoom, type BrowserStream } from '@/web/features/browser-stream'
import type { PageFrameMeta, PageStreamRequest } from '@/web/model/page-stream'
import type { VisualCaptchaRegion } from '@/web/model/visual-captcha'
import { clampZoom } from './zoom-steps'

interface SizeParts {
  stream: BrowserStream
  surface: Readonly<Ref<HTMLElement | null>>
  frame: Readonly<Ref<PageFrameMeta | null>>
  drawnRegion: Readonly<Ref<VisualCaptchaRegion | null>>
}

/** How large the picture is on the screen, and how sharp it has to come for that. */
export function usePictureSize({ stream, surface, frame, drawnRegion }: SizeParts) {
  const zoom = ref(1)
  // With its scrollbars: they must not make the picture smaller, and so go away again.
  const room = useElementSize(surface, undefined, { box: 'border-box' })
  const part = computed(() => drawnRegion.value ?? { width: 1, height: 1 })

  const display = computed(() => {
    const [width, height] = [room.width.value, room.height.value]
    if (!frame.value || !width || !height) return null
    const aspect = (frame.value.width * part.value.width) / (frame.value.height * part.value.height)
    const shown = Math.round(Math.min(width, height * aspect) * zoom.value)
    return { width: shown, height: Math.round(shown / aspect) }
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
    stream.send({ t: 'config', maxWidth, frameAck: true } satisfies PageStreamRequest)
  }
  watch(wantedWidth, (width) => {
    if (width !== toldWidth) tellWidth()
  })

  const setZoom = (factor: number) => void (zoom.value = clampZoom(factor))
  watch(surface, (element, _, onCleanup) => {
    if (element) onCleanup(attachPinchZoom(element, () => zoom.value, setZoom))
  })

  return {
    zoom,
    setZoom,
    display,
    tellWidth,
  }
}
