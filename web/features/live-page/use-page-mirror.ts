import { useEventListener, useResizeObserver } from '@vueuse/core'
import { computed, onScopeDispose, type Ref, ref, watch } from 'vue'
import { attachPinchZoom, type BrowserStream } from '@/web/features/browser-stream'
import { DomStreamMessage, type PixelFrame } from '@/web/model/browsers/dom-stream'
import { captureInput } from './capture-input'
import { createDragGesture } from './drag-gesture'
import {
  changes,
  eventTypes,
  IframeEventSanitizer,
  type MirrorEventData,
  mouseActs,
} from './mirror-event'
import { PageMirror } from './page-mirror'
import { type RemoteFrameSurface, remoteFrameSurface } from './remote-frame-surface'
import { createScrollEchoes, type ScrollPlace } from './scroll-echoes'
import type { useLiveZoom } from './use-live-zoom'
import { useNodeInput } from './use-node-input'

interface MirrorParts {
  stream: BrowserStream
  surface: Readonly<Ref<HTMLElement | null>>
  zooming: ReturnType<typeof useLiveZoom>
  isAllowed: () => boolean
  interacted: () => void
  /** Something that was done has not reached the page. */
  failed: () => void
}

const REFUSED = '此控件请切换网页或桌面模式操作。'
const FRAME_KEYS = '内嵌网页的键盘输入请切换网页模式操作。'
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

/** Mirrors a remote page and operates it. The last page stays to be seen until the next one is whole. */
export function usePageMirror(parts: MirrorParts) {
  const { stream, surface, zooming, isAllowed, interacted, failed } = parts
  const { zoom } = zooming
  const address = ref('')
  const isControlled = ref(false)
  const isInteractive = computed(() => stream.isLive.value && isControlled.value && isAllowed())

  let pageToken = ''
  /** What is seen, and what is being built: the same once it is whole. */
  let shown: PageMirror | null = null
  let built: PageMirror | null = null
  let pixels: PixelFrame[] = []
  let frames: RemoteFrameSurface | null = null
  let stopPinching = () => {}
  const sanitizer = new IframeEventSanitizer()
  const composing = new Set<EventTarget>()
  const echoes = createScrollEchoes()

  const input = useNodeInput({
    stream,
    pageToken: () => pageToken,
    isInteractive: () => isInteractive.value,
    interacted,
    failed,
  })
  const drag = createDragGesture({
    idOf: (node) => built?.idOf(node) ?? null,
    nodeOf: (id) => built?.nodeOf(id) ?? null,
    scale: () => built?.scale ?? 1,
    isInteractive: () => isInteractive.value,
    send: input.sendBrowserAction,
  })

  /** The mirror is left as it stands; `keepsPicture`: it stays to be seen. */
  function resetMirror(keepsPicture: boolean): void {
    sanitizer.clear()
    drag.drop()
    frames?.stop()
    frames = null
    stopPinching()
    pixels = []
    input.forget()
    composing.clear()
    echoes.clear()
    stream.isLive.value = false
    if (built && built !== shown) built.destroy()
    built = null
    if (!shown) return
    if (shown.frame === document.activeElement) surface.value?.focus()
    if (keepsPicture) shown.freeze()
    else {
      shown.destroy()
      shown = null
    }
  }

  async function attachMirrorDocument(mirror: PageMirror): Promise<void> {
    const page = mirror.document
    const isCurrent = () => mirror === built && mirror.document === page
    if (!page || !isCurrent()) return
    captureInput(page, {
      mirror,
      input,
      drag,
      isInteractive: () => isInteractive.value,
      composing,
      isEcho: (id, place) => echoes.isEcho(id, place),
      takeZoomKey: (event) => zooming.takeZoomKey(event),
      refuse: () => input.tell(REFUSED),
    })
    page.addEventListener('wheel', (event) => event.ctrlKey && zoomAt(mirror, event), {
      passive: false,
    })
    stopPinching()
    stopPinching = attachPinchZoom(page.documentElement, () => zoom.value, zooming.setZoom)
    frames?.stop()
    frames = remoteFrameSurface({
      nodeOf: (id) => mirror.nodeOf(id),
      mayControl: () => isInteractive.value,
      send: input.sendBrowserAction,
      zoom: (event) => zooming.turn(event),
      takeZoomKey: (event) => zooming.takeZoomKey(event),
      unsupported: () => input.tell(FRAME_KEYS),
    })
    frames.update(pixels)
    mirror.layOut(zoom.value)
    await nextFrame()
    await nextFrame()
    if (!isCurrent() || !stream.isOpen()) return
    mirror.show()
    if (shown !== mirror) shown?.destroy()
    shown = mirror
    stream.arrived()
    mirror.setInert(!isInteractive.value)
    // The keyboard waited beside the last page.
    if (isInteractive.value && document.activeElement === surface.value) mirror.frame.focus()
  }

  /** What is under the pointer stays there. */
  function zoomAt(mirror: PageMirror, event: WheelEvent): void {
    const before = mirror.scale
    zooming.turn(event)
    mirror.layOut(zoom.value)
    mirror.layer.scrollLeft += event.clientX * (mirror.scale - before)
  }

  function build(): PageMirror | null {
    if (!surface.value) return null
    const mirror: PageMirror = new PageMirror(
      surface.value,
      () => void attachMirrorDocument(mirror),
    )
    return mirror
  }

  function applyMirrorScroll(id: number, { x = 0, y = 0 }: Partial<ScrollPlace>): boolean {
    const node = built?.nodeOf(id)
    const isPage = node?.nodeType === Node.DOCUMENT_NODE
    const element = isPage ? (node as Document).scrollingElement : (node as Element | null)
    if (!element || !('scrollTo' in element)) return false
    const before = { x: element.scrollLeft, y: element.scrollTop }
    element.scrollTo({ left: x, top: y, behavior: 'instant' })
    // The copy may have less to scroll: what tells of it is where it has come to.
    const now = { x: element.scrollLeft, y: element.scrollTop }
    if (now.x !== before.x || now.y !== before.y) echoes.expect(id, now)
    return true
  }

  type DomMessage = Extract<DomStreamMessage, { t: 'dom' }>
  function applyDomMessage({ pageToken: token, event, clientId, seq }: DomMessage): void {
    if (token !== pageToken) {
      resetMirror(true)
      pageToken = token
    }
    built ??= build()
    if (!built) return
    sanitizer.sanitise(event)
    const data = (event.data ?? {}) as MirrorEventData
    const { source, type, id = 0, width, height = 0 } = data
    const isChange = event.type === eventTypes.change
    if (width && (event.type === eventTypes.meta || (isChange && source === changes.resize))) {
      built.resize(width, height)
      built.layOut(zoom.value)
    }
    if (isChange && source === changes.scroll) {
      if (input.isOutdated('scroll', id, clientId, seq) || applyMirrorScroll(id, data)) return
    }
    if (isChange && source === changes.input) {
      const field = built.nodeOf(id) as HTMLInputElement | null
      const isOwn = field && (composing.has(field) || field.type === 'password')
      if (isOwn || input.isOutdated('value', id, clientId, seq)) return
    }
    built.take(event)
    const isFocus = isChange && source === changes.mouse && type === mouseActs.focus
    if (isFocus && composing.size === 0 && input.isNewest(clientId, seq)) built.leadTo(id)
    if (isChange && source === changes.mouse && Object.values(mouseActs).includes(type ?? 0)) {
      const mirror = built
      requestAnimationFrame(() => {
        if (mirror === built) mirror.showInteractionMark(type, id, data)
      })
    }
  }

  watch(
    isInteractive,
    (isOn) => {
      if (!isOn) {
        frames?.cancel()
        input.dropScrolls()
        drag.cancel()
        if (shown && shown.frame === document.activeElement) surface.value?.focus()
      }
      if (shown && shown === built) shown.setInert(!isOn)
    },
    { flush: 'sync' },
  )
  const layOutAll = () => {
    for (const mirror of new Set([shown, built])) mirror?.layOut(zoom.value)
  }
  watch(zoom, layOutAll)
  useResizeObserver(surface, layOutAll)
  useEventListener(document, 'visibilitychange', () => {
    if (document.visibilityState !== 'hidden') return
    drag.cancel()
    frames?.cancel()
  })
  onScopeDispose(() => resetMirror(false))

  return {
    address,
    isInteractive,
    resetMirror,
    sendWaiting: () => input.sendWaiting(),
    /** A new connection begins: its page tells of itself anew. */
    begin(): void {
      resetMirror(true)
      isControlled.value = false
      pageToken = ''
    },
    take(data: unknown): void {
      const message = DomStreamMessage.safeParse(data).data
      if (message?.t === 'dom') applyDomMessage(message)
      else if (message?.t === 'reset') {
        resetMirror(true)
        pageToken = message.pageToken
      } else if (message?.t === 'state') {
        isControlled.value = message.controlled
        address.value = message.url
      } else if (message?.t === 'pixels' && message.pageToken === pageToken) {
        pixels = message.frames
        frames?.update(pixels)
      }
    },
  }
}
