import { NATIVE, frameOf, tidy } from './drawn.js'

/** A text may stand loosely in something much larger. */
function rectOf(element) {
  const own = [...element.childNodes].find(
    (node) => node.nodeType === Node.TEXT_NODE && tidy(node.data),
  )
  if (!own || element.matches(NATIVE)) return element.getBoundingClientRect()
  const range = element.ownerDocument.createRange()
  range.selectNodeContents(own)
  const [said, drawn] = [range.getBoundingClientRect(), element.getBoundingClientRect()]
  // Words for machines only lie far beside what is painted, or are cut off at its edge.
  const isCut = said.right > drawn.right && getComputedStyle(element).overflowX !== 'visible'
  return drawn.width === 0 || (meet(said, drawn) && !isCut) ? said : drawn
}

const meet = (one, other) =>
  one.left <= other.right &&
  other.left <= one.right &&
  one.top <= other.bottom &&
  other.top <= one.bottom

/** Where something is in the whole page's view, whatever frame it lies in. */
export function placeOf(element, { x, y, width, height } = rectOf(element)) {
  for (let frame = frameOf(element); frame; frame = frameOf(frame)) {
    const around = frame.getBoundingClientRect()
    x += around.x + frame.clientLeft
    y += around.y + frame.clientTop
  }
  return { x, y, width, height }
}
