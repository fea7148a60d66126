import { placeOf } from './boxes.js'
import { parentOf } from './controls.js'
import { HIGHEST_ROW, everyRoot, upFrom, usedIn } from './drawn.js'
import { setNative } from './fields.js'
import { isKnob } from './knobs.js'
import {
  NEAR,
  NUMBER,
  distance,
  knobOf,
  middleOf,
  numberBeside,
  numbersIn,
  saidLevel,
  trackOf,
} from './levels.js'
import { look } from './look.js'
import { find } from './reading.js'
import { numberOf } from './references.js'
import { plain } from './wording.js'

/** A knob that stands so close to a spot is on it. */
const ON_SPOT = 3
/** How far from its scale a number may stand that tells how it is set. */
const [ABOVE, BESIDE] = [70, 250]

/** What is written in an element itself. */
const saidBy = (element) =>
  element.localName === 'input'
    ? element.value
    : [...element.childNodes]
        .map((node) => (node.nodeType === Node.TEXT_NODE ? node.data : ''))
        .join('')

/** All that is written around a scale, by what says it. */
function wordsAround(element) {
  const { x, y, width, height } = placeOf(trackOf(element))
  const found = new Map()
  for (const one of everyRoot(document).flatMap((root) => [...root.querySelectorAll('*')])) {
    const said = saidBy(one).trim()
    if (!said || !one.checkVisibility({ visibilityProperty: true })) continue
    const own = placeOf(one)
    const isLevel = own.y + own.height > y - ABOVE && own.y < y + height + ABOVE
    const isNear = own.x + own.width > x - BESIDE && own.x < x + width + BESIDE
    if (!isLevel || !isNear || own.width === 0) continue
    // A number in line with the scale stands beside it, or belongs to the next one.
    const isBeside = own.y < y + height && own.y + own.height > y
    const isTyped = one.localName === 'input'
    found.set(one, { said, x: middleOf(own), y: own.y, isBeside, isTyped })
  }
  return found
}

/** Before a scale is moved: what was written around it, and where its knob stood. */
let before = { words: new Map(), x: 0, said: /** @type {number | undefined} */ (undefined) }
/** What has proved to tell the number of the scale. */
let teller = { one: document.documentElement, at: 0 }

export function noteScale(ref) {
  const element = find(ref)
  const x = middleOf(placeOf(knobOf(element)))
  before = { words: wordsAround(element), x, said: saidLevel(element) }
  teller = { one: document.documentElement, at: 0 }
}

/** The number that changes with the knob is its own; of several the nearest. */
function numberMoved(element) {
  const knob = placeOf(knobOf(element))
  const { one, at } = teller
  const isThere = one !== document.documentElement && one.checkVisibility()
  if (isThere) return numbersIn(saidBy(one))[at]
  const changed = [...wordsAround(element)].flatMap(([source, { said }]) => {
    const old = numbersIn(before.words.get(source)?.said)
    return numbersIn(said).flatMap((number, place) =>
      number === old[place] ? [] : { one: source, at: place },
    )
  })
  const [nearest] = changed.toSorted(
    (first, second) => distance(placeOf(first.one), knob) - distance(placeOf(second.one), knob),
  )
  if (!nearest) return undefined
  teller = nearest
  return numbersIn(saidBy(nearest.one))[nearest.at]
}

/** The two knobs of a scale with a start and an end, in this order, or the only one. */
export function knobsOf(ref) {
  const element = find(ref)
  const own = placeOf(trackOf(element))
  const isScale = (one) => one.matches('input[type=range], [role=slider]') || isKnob(one)
  const isBeside = (one) => {
    const { x, y } = placeOf(trackOf(one))
    return Math.abs(x - own.x) < NEAR && Math.abs(y - own.y) < NEAR
  }
  const around = [...upFrom(element)].findLast(
    (at) => at.getBoundingClientRect().height < HIGHEST_ROW,
  )
  const all = [...(around?.querySelectorAll('*') ?? [])].filter(
    (one) => isScale(one) && isBeside(one),
  )
  const knobs = all.filter((one) => !all.some((other) => other !== one && one.contains(other)))
  if (knobs.length !== 2) return [ref]
  const inOrder = knobs.toSorted((one, other) => placeOf(one).x - placeOf(other).x)
  // A knob may lie in what is known as the slider.
  return inOrder.map((one) => (element.contains(one) ? String(ref) : String(numberOf(one))))
}

/** The marks along a scale, from left to right: the next row to it that has any of this kind. */
function marksOf(element, isMark) {
  const { x, y, width } = placeOf(trackOf(element))
  const words = [...before.words.values()].filter(
    (one) => !one.isBeside && !one.isTyped && one.x > x - NEAR * 2 && one.x < x + width + NEAR * 2,
  )
  const marks = words.filter(({ said }) => isMark(said))
  const [next] = marks.toSorted((one, other) => Math.abs(one.y - y) - Math.abs(other.y - y))
  const isOfRow = (one) => next !== undefined && Math.abs(one.y - next.y) < 4
  return words.filter(isOfRow).toSorted((one, other) => one.x - other.x)
}

/** How its numbers lie along a scale: as it says itself, as its marks do, or as usual. */
function measure(element) {
  const { x, width } = placeOf(trackOf(element))
  // One scale may have two knobs.
  const scale = element.closest('[aria-valuemax]') ?? element
  const [least, most] = ['min', 'max'].map((name) =>
    parseFloat(scale.getAttribute(`aria-value${name}`) ?? ''),
  )
  const marks = marksOf(element, (said) => NUMBER.test(said)).filter(({ said }) =>
    NUMBER.test(said),
  )
  const [first, last] = [marks[0], marks.at(-1)]
  const between = first && last ? numbersIn(last.said)[0] - numbersIn(first.said)[0] : 0
  if (most > least) {
    const unit = width / (most - least)
    return { start: x - least * unit, unit, isSure: true }
  }
  if (between > 0 && last.x - first.x > width / 2) {
    const unit = (last.x - first.x) / between
    return { start: first.x - numbersIn(first.said)[0] * unit, unit, isSure: true }
  }
  return { start: x, unit: width / 100, isSure: false }
}

/** The star of a row that calls itself a scale. */
function starAt(element, number) {
  const most = parseFloat(element.getAttribute('aria-valuemax') ?? '')
  const stars = [...element.children].filter((one) => !one.matches('input'))
  return most <= 10 && stars.length >= most ? stars[number - 1] : undefined
}

/** The mark that says so, and the others beside it. */
function findMark(element, wanted) {
  const isIt = (said) => plain(said) === plain(wanted)
  const marks = marksOf(element, isIt)
  return { mark: marks.find(({ said }) => isIt(said)), marks }
}

/** Where a scale has a value: on the star or the mark that stands for it, or as far along as it lies. */
export function onScale(ref, wanted) {
  const element = find(ref)
  const [number] = numbersIn(wanted)
  const { start, unit } = measure(element)
  const star = starAt(element, number)
  const { x, width } = star ? placeOf(star) : { x: 0, width: 0 }
  if (star) return { x: x + width * 0.7, unit }
  const { mark } = findMark(element, wanted)
  if (!mark && number === undefined) throw new Error(`没有「${wanted}」这一档`)
  return { x: mark?.x ?? start + number * unit, unit }
}

/** Without a number the knob itself has to show it: by the mark that is next to it, or to the pixel. */
function isOnSpot(element, wanted, x) {
  const { mark, marks } = findMark(element, wanted)
  if (mark) return marks.every((one) => Math.abs(one.x - x) >= Math.abs(mark.x - x))
  const { start, unit, isSure } = measure(element)
  return isSure && Math.abs(start + numbersIn(wanted)[0] * unit - x) < ON_SPOT
}

/** Where the knob stands, what number that is as far as the page tells, and whether it is the wanted one. */
export function standOf(ref, wanted) {
  const element = find(ref)
  const knob = placeOf(knobOf(element))
  const x = middleOf(knob)
  const isMoved = Math.abs(x - before.x) > 1
  // A scale may tell machines only where it began.
  const said = saidLevel(element)
  const told = (isMoved && said === before.said ? undefined : said) ?? numberMoved(element)
  const level = told ?? (isMoved ? undefined : numberBeside(element)) ?? null
  const [number] = numbersIn(wanted)
  const isThere =
    number === undefined || level === null ? isOnSpot(element, wanted, x) : level === number
  return { x, y: knob.y + knob.height / 2, level, isThere }
}

/** Where a scale begins and ends that only a hand can move; null of those that listen to keys. */
export function endsOf(ref) {
  const element = find(ref)
  if (knobOf(element).tabIndex >= 0) return null
  const { x, width } = placeOf(trackOf(element))
  return { from: x + 1, to: x + width - 1 }
}

/** The whole of it: a knob at the lower edge may show a part of itself only. */
export const showScale = (ref) =>
  trackOf(find(ref)).scrollIntoView({ block: 'center', behavior: 'instant' })

/** A pull over words selects them, and the next one would carry them away instead of the knob. */
export const deselect = () => getSelection()?.removeAllRanges()

export const focus = (ref) => knobOf(find(ref)).focus({ preventScroll: true })

/**
 * One of the browser's own takes its number as it is, and moves to its middle at any word; answers
 * whether it was one, and has kept it.
 */
export function setRange(ref, value) {
  const isOwn = find(ref).matches('input[type=range]:not([readonly])')
  const isNumber = /^-?\d+(\.\d+)?$/.test(value)
  return isOwn && isNumber && Number(setNative(ref, value)) === Number(value)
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
