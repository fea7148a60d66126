/**
 * Hands over what happens in a document, from its beginning on. Runs beside the page's own scripts,
 * with the recorder loaded as `rrwebRecord`.
 */
export default function recordPage(send) {
  // Frames of the same site are recorded by the page around them.
  if (window !== window.top) return
  // Chromium's own page about a site that cannot be reached never comes to an end of it.
  if (!location.protocol.startsWith('http')) return
  const FEW_MS = 400
  const FULL_SNAPSHOT = 2
  let waiting = []
  function flush() {
    const events = waiting
    waiting = []
    if (events.length > 0) send(JSON.stringify(events))
  }
  const { record } = window.rrwebRecord
  record({
    emit(event) {
      waiting.push(event)
      // A page may be left at once: it is drawn at least.
      if (event.type === FULL_SNAPSHOT) flush()
      else if (waiting.length === 1) setTimeout(flush, FEW_MS)
    },
    maskInputOptions: { password: true },
    sampling: { mousemove: 100, scroll: 150 },
    slimDOMOptions: 'all',
    recordAfter: 'DOMContentLoaded',
  })
  addEventListener('pagehide', flush)

  const isForeign = (frame) => {
    try {
      return !frame.contentDocument
    } catch {
      return true
    }
  }
  const serials = new WeakMap()
  let serial = 0
  function idOf(element) {
    if (!serials.has(element)) serials.set(element, `${element.localName}-${(serial += 1)}`)
    return serials.get(element)
  }
  window.vanduRecorder = {
    /** Draws the whole page again, for one that comes back into view. */
    redraw: () => record.takeFullSnapshot(true),
    /** What a recording of the document cannot show. */
    listPixels() {
      const place = {
        scrollX,
        scrollY,
        viewportWidth: innerWidth,
        viewportHeight: innerHeight,
        pageUrl: location.href,
      }
      return [...document.querySelectorAll('canvas, iframe')]
        .filter((element) => element.localName === 'canvas' || isForeign(element))
        .map((element) => {
          const { left, top, right, bottom } = element.getBoundingClientRect()
          // Only what is in sight can be photographed.
          const x = Math.max(0, left)
          const y = Math.max(0, top)
          const width = Math.min(innerWidth, right) - x
          const height = Math.min(innerHeight, bottom) - y
          const kind = element.localName
          return { id: idOf(element), kind, x, y, width, height, ...place }
        })
        .filter(({ width, height }) => width >= 8 && height >= 8)
        .slice(0, 6)
    },
    /** Cuts places out of a picture of the page; all are JPEG in Base64. */
    async cut(picture, places) {
      const bytes = Uint8Array.from(atob(picture), (letter) => letter.charCodeAt(0))
      const page = await createImageBitmap(new Blob([bytes]))
      const scale = page.width / innerWidth
      return Promise.all(
        places.map(async ({ x, y, width, height }) => {
          const canvas = new OffscreenCanvas(width * scale, height * scale)
          canvas.getContext('2d').drawImage(page, -x * scale, -y * scale)
          const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.7 })
          const reader = new FileReader()
          return new Promise((resolve) => {
            reader.addEventListener('load', () => resolve(reader.result.split(',')[1]))
            reader.readAsDataURL(blob)
          })
        }),
      )
    },
  }
}
