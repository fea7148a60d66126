import dataAddress from '@/platform/chromium/in-page/data-address.js'

/**
 * Replays a recording in a page of its own and makes a video of the pictures taken there. The
 * replayer is loaded as `rrweb`, the writer of videos as `Mediabunny`.
 */
export default function openFilm(events, { width, height, insertStyleRules }) {
  const { BufferTarget, CanvasSource, Output, QUALITY_MEDIUM, WebMOutputFormat } = Mediabunny

  const [stage, layer] = document.querySelectorAll('div')
  const replayer = new rrweb.Replayer(events, {
    root: stage,
    mouseTail: false,
    showWarning: false,
    triggerFocus: false,
    useVirtualDom: false,
    insertStyleRules,
  })
  replayer.on('resize', (/** @type {any} */ page) => {
    const scale = Math.min(width / page.width, height / page.height)
    stage.style.transform = `scale(${scale})`
    stage.style.left = `${(width - page.width * scale) / 2}px`
    stage.style.top = `${(height - page.height * scale) / 2}px`
    layer.style.width = `${page.width}px`
    layer.style.height = `${page.height}px`
  })

  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  const target = new BufferTarget()
  const output = new Output({ format: new WebMOutputFormat(), target })
  const source = new CanvasSource(canvas, { codec: 'vp9', bitrate: QUALITY_MEDIUM })
  output.addVideoTrack(source)
  const started = output.start()

  /** Lays the pictures of canvases and foreign frames where the page has them now. */
  async function lay(pixels) {
    const page = replayer.iframe.contentWindow
    if (!page) return
    const images = pixels.flatMap((one) => {
      const left = one.x + one.scrollX - page.scrollX
      const top = one.y + one.scrollY - page.scrollY
      const found = page.document.elementFromPoint(left + one.width / 2, top + one.height / 2)
      if (!found || !['canvas', 'iframe'].includes(found.localName)) return []
      const image = new Image(one.width, one.height)
      image.src = `data:image/jpeg;base64,${one.image}`
      image.style.cssText = `position: absolute; left: ${left}px; top: ${top}px`
      return [image]
    })
    layer.replaceChildren(...images)
    await Promise.all(images.map((image) => image.decode().catch(() => {})))
  }

  return {
    async show(offset, pixels) {
      replayer.pause(offset)
      await lay(pixels)
    },
    async add(picture, from, lasts) {
      await started
      const bytes = await fetch(`data:image/jpeg;base64,${picture}`).then((reply) => reply.blob())
      const bitmap = await createImageBitmap(bytes)
      pen?.drawImage(bitmap, 0, 0, width, height)
      bitmap.close()
      await source.add(from, lasts)
    },
    async finish() {
      await output.finalize()
      if (!target.buffer) throw new Error('No video was written')
      return (await dataAddress(new Blob([target.buffer]))).split(',')[1]
    },
  }
}
