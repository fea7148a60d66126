import { onScopeDispose, type Ref, shallowRef, watch } from 'vue'
import type { BrowserStream } from '@/web/features/browser-stream'
import type { VisualCaptchaRegion } from '@/web/model/applications/visual-captcha'
import { type PageFrameMeta, unpackPageFrame } from '@/web/model/browsers/page-stream'
import { captchaRegionForFrame } from './captcha-region'

interface PictureParts {
  stream: BrowserStream
  canvas: Readonly<Ref<HTMLCanvasElement | null>>
  /** What to show of the page, as long as it is the page that it was measured on. */
  region: () => VisualCaptchaRegion | null | undefined
  /** Points of the picture mean other points of the page from now on. */
  moved: () => void
}

/** Draws the pictures of a remote page, always the newest, and holds one of them in memory. */
export function usePagePicture({ stream, canvas, region, moved }: PictureParts) {
  const frame = shallowRef<PageFrameMeta | null>(null)
  const drawnRegion = shallowRef<VisualCaptchaRegion | null>(null)
  let firstToken: string | undefined
  let shown: ImageBitmap | null = null
  let waiting: ArrayBuffer | null = null
  let isDecoding = false

  function draw(picture: ImageBitmap, meta: PageFrameMeta): void {
    const target = canvas.value
    if (!target) return
    firstToken ??= meta.pageToken
    const isFirstPage = meta.pageToken === firstToken
    const part = isFirstPage ? captchaRegionForFrame(region(), meta) : null
    const { width, height } = frame.value ?? meta
    const hasNewSize = width !== meta.width || height !== meta.height
    if (hasNewSize || (part === null) !== (drawnRegion.value === null)) moved()

    const { x, y, ...size } = part ?? { x: 0, y: 0, width: 1, height: 1 }
    const cut = { width: size.width * picture.width, height: size.height * picture.height }
    const drawn = {
      width: Math.max(1, Math.round(cut.width)),
      height: Math.max(1, Math.round(cut.height)),
    }
    // Even the same size would make a new canvas.
    if (target.width !== drawn.width) target.width = drawn.width
    if (target.height !== drawn.height) target.height = drawn.height
    const pen = target.getContext('2d', { alpha: false })
    const [left, top] = [x * picture.width, y * picture.height]
    pen?.drawImage(picture, left, top, cut.width, cut.height, 0, 0, drawn.width, drawn.height)
    drawnRegion.value = part
  }

  function show(picture: ImageBitmap, meta: PageFrameMeta): void {
    draw(picture, meta)
    shown?.close()
    shown = picture
    const { pageToken, width, height } = frame.value ?? {}
    const isNew = pageToken !== meta.pageToken || width !== meta.width || height !== meta.height
    if (isNew) frame.value = meta
    stream.arrived()
  }

  async function decode(): Promise<void> {
    if (isDecoding) return
    isDecoding = true
    while (waiting) {
      const bytes = waiting
      waiting = null
      const isCurrent = stream.whileConnected()
      try {
        const { meta, jpeg } = unpackPageFrame(bytes)
        const picture = await createImageBitmap(new Blob([jpeg], { type: 'image/jpeg' }))
        if (isCurrent() && canvas.value) show(picture, meta)
        else picture.close()
      } catch {
        if (isCurrent()) stream.spoil('画面解码失败，请重新连接。')
      }
    }
    isDecoding = false
  }

  // Another part of the same picture needs no new one.
  watch(region, () => {
    if (shown && frame.value) draw(shown, frame.value)
  })
  onScopeDispose(() => {
    waiting = null
    shown?.close()
  })

  return {
    frame,
    drawnRegion,
    /** Pictures that come faster than they are drawn are left out. */
    take(bytes: ArrayBuffer): void {
      waiting = bytes
      void decode()
    },
    skipWaiting: () => void (waiting = null),
    /** Another browser is shown from now on. */
    forget: () => void (frame.value = null),
  }
}
