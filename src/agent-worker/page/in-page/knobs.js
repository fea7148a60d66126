import { parentOf, textOf } from './controls.js'
import { HIGHEST_ROW, isDrawnForBox, isPainted, isTouchable, upFrom, usedIn } from './drawn.js'

const SMALLEST_KNOB = 5
const LARGEST_KNOB = 40
const MOST_LEVELS = 5

/** Phones' scales say on their knob where it stands. */
const NUMBER = /^\D{0,2}\d+(\.\d+)?\D?$/

const rectOf = (element) => element.getBoundingClientRect()

const isHeld = (element) =>
  isTouchable(element) ||
  element.tabIndex >= 0 ||
  /pointer|grab|resize/.test(getComputedStyle(element).cursor)

/** Small, and nothing to be told apart in it. */
function isDot(element) {
  if (element.childElementCount > 3 || element.matches('svg, svg *')) return false
  const { width, height } = rectOf(element)
  const [least, most] = [Math.min(width, height), Math.max(width, height)]
  if (least < SMALLEST_KNOB || most > LARGEST_KNOB || most > least * 3) return false
  const isLine = (one) => rectOf(one).width < width / 2 || !one.checkVisibility()
  if (![...element.querySelectorAll('*')].every(isLine)) return false
  const said = textOf(element)
  return said === '' || (NUMBER.test(said) && isPainted(element))
}

const hasPlace = (element) => {
  const { position, transform } = getComputedStyle(element)
  return position === 'absolute' || transform !== 'none'
}

/** What is put somewhere along a line is, or lies in something of its size that is. */
function isMoved(dot) {
  const around = [...upFrom(dot)].slice(0, 4)
  const end = around.findIndex((at) => rectOf(at).width > LARGEST_KNOB * 1.5)
  return around.slice(0, end < 0 ? around.length : end).some(hasPlace)
}

/** Component libraries draw the knob that is seen over the one that is held. */
function isUnderAnother(dot) {
  const { x, y } = rectOf(dot)
  const isOver = (one) => Math.abs(rectOf(one).x - x) + Math.abs(rectOf(one).y - y) < 4
  const after = [...(parentOf(dot)?.children ?? [])].slice(
    [...parentOf(dot).children].indexOf(dot) + 1,
  )
  return after.some((one) => one.className !== dot.className && isOver(one) && isDot(one))
}

/** Stars and marks along a scale stand where they are, and are many; some of them may be lit. */
const isOneOfMany = (dot) =>
  [...(parentOf(dot)?.children ?? [])].filter(
    (one) => one.classList[0] === dot.classList[0] && one.localName === dot.localName,
  ).length > 2

const liesAlong = (own, line) =>
  Math.abs(own.y + own.height / 2 - line.y - line.height / 2) < 4 &&
  own.x > line.x - LARGEST_KNOB &&
  own.right < line.right + LARGEST_KNOB

const isTyped = (one) => usedIn(one).some(({ type }) => type !== 'range')

/** Phones' scales paint the line on the ground that a finger may touch; a list in its frame has words, or borders. */
const isGround = (one, { height }) =>
  rectOf(one).height < height * 1.5 &&
  getComputedStyle(one).backgroundImage.includes('gradient') &&
  getComputedStyle(one).borderTopWidth === '0px' &&
  textOf(one) === ''

/** The line that a knob stands on: no higher than the knob, and much wider. */
export function railOf(knob) {
  const own = rectOf(knob)
  const isRail = (one) => {
    const { width, height } = rectOf(one)
    const isLow = (height < own.height || isGround(one, own)) && width > own.width * 3
    return isLow && liesAlong(own, rectOf(one)) && isPainted(one) && !isTyped(one)
  }
  for (const at of [...upFrom(parentOf(knob))].slice(0, MOST_LEVELS)) {
    if (rectOf(at).height > HIGHEST_ROW) return undefined
    const rails = [at, ...at.querySelectorAll('*')].filter(isRail)
    if (rails.length > 0) {
      return rails.toSorted((one, other) => rectOf(other).width - rectOf(one).width)[0]
    }
  }
  return undefined
}

/** A scale that says nothing of itself is still a knob on a rail. */
export function isKnob(element) {
  if (isDrawnForBox(element)) return false
  if (!isDot(element) || !isMoved(element) || isOneOfMany(element) || isUnderAnother(element))
    return false
  const rail = railOf(element)
  return rail !== undefined && [element, ...upFrom(rail)].slice(0, 4).some(isHeld)
}

/** Whether something lies along the line of a knob, and not only above it, as a calendar may. */
export function isPartOf(knob, part) {
  const rail = part === knob ? undefined : railOf(knob)
  if (!rail || !liesAlong(rectOf(part), rectOf(rail))) return false
  return [...upFrom(rail)].slice(0, 4).some((at) => at.contains(part))
}
