import { placeOf } from './boxes.js'
import { FIELDS, everyRoot, isChoice, tidy } from './drawn.js'
import { look } from './look.js'
import { elements } from './references.js'
import { valueOf } from './values.js'
import { plain } from './wording.js'

const NEAR = 60
const SPEAKS = /\p{L}{2}/u
const LONGEST = 80
const NO_WORDS = 'option, script, style, noscript, template, title'
const PRESSED = 'label, button, a[href], [role=option], [role=tab], [role=menuitem]'

/** Sites of all kinds write in red what is wrong. */
function isRed(element) {
  const [red, green, blue] = (getComputedStyle(element).color.match(/[\d.]+/g) ?? []).map(Number)
  return red > 140 && red - Math.max(green, blue) > 60 && green - blue < 120 && green < red * 0.6
}

const ownText = (element) =>
  tidy(
    [...element.childNodes]
      .map((one) => (one.nodeType === Node.TEXT_NODE ? one.data : ''))
      .join(' '),
  )

/** All that can be read now, by what says it. */
function sayings() {
  const all = everyRoot(document).flatMap((root) => [...root.querySelectorAll('*')])
  const said = all.map((one) => /** @type {const} */ ([one, ownText(one)]))
  const isShown = (one) => one.checkVisibility({ opacityProperty: true, visibilityProperty: true })
  return new Map(
    said.filter(([one, text]) => SPEAKS.test(text) && !one.matches(NO_WORDS) && isShown(one)),
  )
}

/** Counts and clocks say the same with another number. */
const sayingOf = (text) => text.replace(/\d+/g, '0')

let before = new Set()
/** What was once said to a field is no standing hint, should it be said again. */
const refusals = new Set()

export function noteWarnings() {
  before = new Set([...sayings().values()].map(sayingOf))
}

/** What has come since, in red: what was there and has only changed its colour may be chosen now. */
const warnings = () =>
  [...sayings()].filter(
    ([one, text]) =>
      (refusals.has(text) || !before.has(sayingOf(text))) && !one.closest(PRESSED) && isRed(one),
  )

function gapBetween(one, other) {
  const across = Math.max(one.x - other.x - other.width, other.x - one.x - one.width, 0)
  const down = Math.max(one.y - other.y - other.height, other.y - one.y - one.height, 0)
  return Math.hypot(across, down)
}

/** A warning is for the control that it stands nearest to. */
function fieldOf(warning, controls) {
  const place = placeOf(warning)
  const gaps = controls.map((one) => ({ element: one.element, gap: gapBetween(one.place, place) }))
  const [nearest] = gaps.toSorted((one, other) => one.gap - other.gap)
  return nearest && nearest.gap < NEAR ? nearest.element : null
}

/** Why the browser itself would not send it. */
const ownReason = (element) =>
  element.matches('input, textarea') && !element.form?.noValidate && !element.validity.valid
    ? element.validationMessage
    : ''

const isTyped = (element) => element.matches(FIELDS) && !isChoice(element)

/** Fields that held something once they were filled in; others keep it beside them. */
const held = new WeakSet()

export function noteFilled(ref) {
  const element = elements.get(Number(ref))?.deref()
  if (element && isTyped(element) && valueOf(element) !== '') held.add(element)
}

/** What was chosen may stand there in red, with a cross to give it up. */
function isSaying(text, value) {
  const [said, given] = [plain(text), plain(value)]
  return given.includes(said) || (said.includes(given) && said.length < given.length + 3)
}

/** What has become of each field since it was filled in: emptied, or refused by the site. */
export function outcomesOf(filled) {
  const found = warnings()
  const controls =
    found.length === 0
      ? []
      : look().flatMap(({ element, role }) => (role ? { element, place: placeOf(element) } : []))
  const told = found.map(([one, text]) => ({ text, field: fieldOf(one, controls) }))
  return filled.map(({ ref, value }) => {
    const element = elements.get(Number(ref))?.deref()
    if (!element?.isConnected || !element.checkVisibility()) return { isEmpty: false, refusal: '' }
    const isOther = (text) => !isSaying(text, value)
    const refusal = told.find(({ field, text }) => field === element && isOther(text))?.text ?? ''
    if (refusal) refusals.add(refusal)
    return {
      isEmpty: held.has(element) && valueOf(element) === '',
      refusal: refusal.slice(0, LONGEST) || (isTyped(element) ? ownReason(element) : ''),
    }
  })
}
