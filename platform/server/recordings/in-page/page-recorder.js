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
          const { x, y, width, height } = element.getBoundingClientRect()
          const kind = element.localName
          return { id: idOf(element), kind, x, y, width, height, ...place }
        })
        .filter(
          ({ x, y, width, height }) =>
            width >= 8 &&
            height >= 8 &&
            x < innerWidth &&
            y < innerHeight &&
            x + width > 0 &&
            y + height > 0,
        )
        .slice(0, 6)
    },
  }
}
