import { parentOf, textOf } from './controls.js'
import { isTouchable, upFrom, usedIn } from './drawn.js'
import { look } from './look.js'
import { placeOf } from './places.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const LARGEST_KNOB = 40
const HIGHEST_ROW = 100
const NEAR = 12

const isFocusable = (element) => element.tabIndex >= 0
const isHeld = (element) =>
  isTouchable(element) || /pointer|grab|resize/.test(getComputedStyle(element).cursor)

/** What is no higher than its knob, and much wider. */
function railOf(knob) {
  const { width, height } = knob.getBoundingClientRect()
  const around = [...upFrom(parentOf(knob))]
    .slice(0, 4)
    .map((at) => ({ at, place: at.getBoundingClientRect() }))
  return around.findLast(({ place }) => place.width > width * 5 && place.height <= height)?.at
}

/** Stars and the like stand where they are, and are many. */
const isMoved = (element) =>
  getComputedStyle(element).position === 'absolute' &&
  [...(parentOf(element)?.children ?? [])].filter((one) => one.className === element.className)
    .length <= 2

/** A scale that says nothing of itself is still a knob on a track. */
export function isKnob(element) {
  if (element.childElementCount > 0 || element.textContent.trim()) return false
  if (!isFocusable(element) && !isHeld(element)) return false
  const { width, height } = element.getBoundingClientRect()
  const isRound = width > 4 && width <= LARGEST_KNOB && Math.abs(width - height) < 10
  return isRound && isMoved(element) && railOf(element) !== undefined
}

const knobOf = (element) => [element, ...element.querySelectorAll('*')].find(isFocusable) ?? element

const trackOf = (element) =>
  (isKnob(element) && railOf(element)) ||
  ([...upFrom(element)].find((one) => one.getBoundingClientRect().width > 60) ?? element)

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

/** The whole of it: a knob at the lower edge may show a part of itself only. */
export const showScale = (ref) =>
  trackOf(find(ref)).scrollIntoView({ block: 'center', behavior: 'instant' })

export function knobSpot(ref) {
  const { x, y, width, height } = placeOf(knobOf(find(ref)))
  return { x: x + width / 2, y: y + height / 2 }
}

export const focus = (ref) => knobOf(find(ref)).focus({ preventScroll: true })

const NUMBER = /^\D{0,2}(\d+(\.\d+)?)\D{0,3}$/

/** The number that is written at the knob, or the only one beside the scale. */
function numberBeside(element) {
  const knob = placeOf(knobOf(element))
  const distance = ({ x, width }) => Math.abs(x + width / 2 - knob.x - knob.width / 2)
  for (const at of upFrom(parentOf(trackOf(element)))) {
    if (at.getBoundingClientRect().height > HIGHEST_ROW || usedIn(at).length > 1) break
    const numbers = [...at.querySelectorAll('*')].filter(
      (one) => one.childElementCount === 0 && NUMBER.test(textOf(one)),
    )
    const here =
      numbers.find((one) => distance(placeOf(one)) < NEAR) ?? (numbers.length === 1 && numbers[0])
    if (here) return Number(NUMBER.exec(textOf(here))?.[1])
    if (numbers.length > 0) break
  }
  return undefined
}

/** Where a scale stands, as far as it tells by itself. */
export function levelOf(element) {
  const said = parseFloat(element.getAttribute('aria-valuenow') ?? '')
  return Number.isNaN(said) ? numberBeside(element) : said
}

/** The same while the pointer is on the knob, over which some write the number then. */
export function toldLevel(ref) {
  const element = find(ref)
  const told = levelOf(element)
  if (told !== undefined) return told
  const knob = placeOf(knobOf(element))
  const above = look().find((item) => {
    const { x, y, width, height } = placeOf(item.element)
    const isOver = Math.abs(x + width / 2 - knob.x - knob.width / 2) < NEAR
    return isOver && Math.abs(y + height / 2 - knob.y) < HIGHEST_ROW / 2 && NUMBER.test(item.text)
  })
  return above ? Number(NUMBER.exec(above.text)?.[1]) : null
}

const isButton = ({ role }) => role === 'button' || role === 'clickable'

/** The buttons for less and for more that stand around a number, or above each other beside it. */
export function stepsOf(ref) {
  const element = find(ref)
  for (const at of [...upFrom(parentOf(element))].slice(0, 6)) {
    if (at.getBoundingClientRect().height > HIGHEST_ROW || usedIn(at).length > 1) return null
    const buttons = look(at).filter((item) => isButton(item) && item.element !== element)
    if (buttons.length !== 2) continue
    const [first, second] = buttons.map((item) => item.element)
    const [one, other] = [placeOf(first), placeOf(second)]
    const isStacked = Math.abs(one.x - other.x) < one.width / 2
    const [less, more] = isStacked === one.y > other.y ? [first, second] : [second, first]
    return { less: String(numberOf(less)), more: String(numberOf(more)) }
  }
  return null
}
