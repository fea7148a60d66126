import { textOf } from './controls.js'
import { isPainted } from './drawn.js'

const HIGHEST = 44
/** How much wider than high. */
const [NARROWEST, WIDEST] = [1.3, 3.5]

const rectOf = (element) => element.getBoundingClientRect()

/** What a style draws before or after the content of something. */
function drawnBy(element) {
  return ['::before', '::after'].flatMap((side) => {
    const style = getComputedStyle(element, side)
    if (style.content === 'none' || style.display === 'none') return []
    const sizeOf = (name) => parseFloat(style[name]) || 0
    const moved = style.transform === 'none' ? 0 : new DOMMatrix(style.transform).m41
    const x = rectOf(element).x + sizeOf('left') + sizeOf('marginLeft') + moved
    return [{ x, width: sizeOf('width'), height: sizeOf('height') }]
  })
}

/** Of a switch that is nothing but a track and a knob: whether its knob lies at the far end. */
export function isSwitchedOn(element) {
  const { x, width, height } = rectOf(element)
  const isTrack = width > height * NARROWEST && width < height * WIDEST && height <= HIGHEST
  if (!isTrack || textOf(element)) return undefined
  const parts = [...element.querySelectorAll('*')]
  const isKnob = (one) =>
    one.height > height / 2 && Math.abs(one.width / one.height - 1) < 0.3 && one.width < width * 0.7
  const knob = [
    ...parts.filter(isPainted).map(rectOf),
    ...[element, ...parts].flatMap(drawnBy),
  ].find(isKnob)
  const place = knob && (knob.x + knob.width / 2 - x) / width
  // An icon may have something round in its middle.
  return Math.abs(place - 0.5) > 0.1 ? place > 0.5 : undefined
}

export const isPaintedSwitch = (element) => isSwitchedOn(element) !== undefined
