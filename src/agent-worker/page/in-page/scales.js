import { captionOf, parentOf, textOf } from './controls.js'
import { fieldsIn, upFrom } from './drawn.js'
import { placeOf } from './places.js'
import { find } from './reading.js'

const LARGEST_KNOB = 40
const HIGHEST_ROW = 100

/** A scale that says nothing of itself is still a knob on a track. */
export function isKnob(element) {
  if (!isFocusable(element) || element.childElementCount > 0 || textOf(element)) return false
  const [own, track] = [element, parentOf(element)].map((one) => one?.getBoundingClientRect())
  const isSmall = own.width > 0 && Math.max(own.width, own.height) <= LARGEST_KNOB
  return isSmall && track?.width > own.width * 5 && track.height <= own.height
}

const isFocusable = (element) => element.tabIndex >= 0

const knobOf = (element) => [element, ...element.querySelectorAll('*')].find(isFocusable) ?? element

const trackOf = (element) =>
  [...upFrom(element)].find((one) => one.getBoundingClientRect().width > 60) ?? element

const read = (element, name, other) => Number(element.getAttribute(`aria-value${name}`) ?? other)

/** Where a scale has a value: on the star that stands for it, or as far along as it lies. */
export function onScale(ref, wanted) {
  const element = find(ref)
  const [least, most] = [read(element, 'min', 0), read(element, 'max', 100)]
  const stars = [...element.children].filter((one) => !one.matches('input'))
  const star = most <= 10 && stars.length >= most ? stars[wanted - 1] : undefined
  if (star) {
    const { x, y, width, height } = placeOf(star)
    return { x: x + width * 0.7, y: y + height / 2 }
  }
  const { x, width } = placeOf(trackOf(element))
  // What lies around the knob may have no height of its own.
  const { y, height } = placeOf(knobOf(element))
  return { x: x + (width * (wanted - least)) / (most - least), y: y + height / 2 }
}

export function knobSpot(ref) {
  const { x, y, width, height } = placeOf(knobOf(find(ref)))
  return { x: x + width / 2, y: y + height / 2 }
}

export const focus = (ref) => knobOf(find(ref)).focus({ preventScroll: true })

/** The only number that is written beside a scale. */
function numberBeside(element) {
  for (const at of upFrom(parentOf(trackOf(element)))) {
    const isRow = at.getBoundingClientRect().height < HIGHEST_ROW
    if (!isRow || fieldsIn(at).some((one) => one !== element && one.checkVisibility())) break
    const numbers =
      textOf(at)
        .replace(captionOf(element), '')
        .match(/\d+(\.\d+)?/g) ?? []
    if (numbers.length > 0) return numbers.length === 1 ? Number(numbers[0]) : undefined
  }
  return undefined
}

/** Where a scale stands: what it says, or as far along as its knob lies. */
export function levelOf(element) {
  const said = parseFloat(element.getAttribute('aria-valuenow') ?? '')
  if (!Number.isNaN(said)) return said
  const beside = numberBeside(element)
  if (beside !== undefined) return beside
  const [least, most] = [read(element, 'min', 0), read(element, 'max', 100)]
  const [track, knob] = [trackOf(element), knobOf(element)].map((one) => placeOf(one))
  const part = (knob.x + knob.width / 2 - track.x) / track.width
  return Math.round(least + part * ((most || 100) - least))
}
