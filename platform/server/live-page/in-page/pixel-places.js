/** Takes pictures of what a copy of the document cannot show: canvases, and pages in frames. */
export default function offerPixels() {
  const MOST = 6
  const SMALLEST = 4

  const names = new WeakMap()
  /** Sites without encryption have no `randomUUID`; the address of a file ends with one. */
  function newName() {
    const address = URL.createObjectURL(new Blob())
    URL.revokeObjectURL(address)
    return address.slice(-36)
  }
  function nameOfDocument(frame) {
    if (!names.has(frame)) names.set(frame, newName())
    return names.get(frame)
  }
  document.addEventListener('load', ({ target }) => target && names.delete(target), true)

  /** Where a canvas draws, within its borders. */
  function contentOf(canvas, { width, height }) {
    const style = getComputedStyle(canvas)
    const inset = (side) =>
      parseFloat(style[`border${side}Width`]) + parseFloat(style[`padding${side}`])
    const [x, y] = [inset('Left'), inset('Top')]
    return { x, y, width: width - x - inset('Right'), height: height - y - inset('Bottom') }
  }

  function placeOf(element) {
    const box = element.getBoundingClientRect()
    const { width, height } = box
    const x = Math.max(0, box.x)
    const y = Math.max(0, box.y)
    const seen = {
      x,
      y,
      width: Math.min(innerWidth, box.right) - x,
      height: Math.min(innerHeight, box.bottom) - y,
    }
    const clip = { ...seen, x: x - box.x, y: y - box.y }
    const isCanvas = element.localName === 'canvas'
    const more = isCanvas
      ? { kind: 'canvas', content: contentOf(element, box) }
      : { kind: 'frame', frameToken: nameOfDocument(element) }
    return {
      seen,
      frame: { id: window.rrwebRecord.record.mirror.getId(element), width, height, clip, ...more },
    }
  }

  /** `picture` shows the page as it is now, as JPEG in Base64. */
  async function photograph(picture) {
    const places = [...document.querySelectorAll('canvas, iframe')]
      .map(placeOf)
      .filter(
        ({ seen, frame }) => seen.width >= SMALLEST && seen.height >= SMALLEST && frame.id > 0,
      )
      .slice(0, MOST)
    const images = await window.vanduRecorder?.cut(
      picture,
      places.map(({ seen }) => seen),
    )
    return places.map(({ frame }, index) => ({ ...frame, image: images?.[index] }))
  }
  return { nameOfDocument, photograph }
}
