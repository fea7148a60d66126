import { textOf } from './controls.js'
import { FIELDS, everyRoot, isChoice, tidy } from './drawn.js'
import { look } from './look.js'
import { placeOf } from './places.js'
import { elements } from './references.js'
import { valueOf } from './values.js'

const NEAR = 60
const SPEAKS = /\p{L}{2}/u
const LONGEST = 80

/** Sites of all kinds write in red what is wrong. */
function isRed(element) {
  const [red, green, blue] = (getComputedStyle(element).color.match(/[\d.]+/g) ?? []).map(Number)
  return red > 140 && red - Math.max(green, blue) > 60 && green - blue < 120 && green < red * 0.6
}

const saysItself = (element) =>
  [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && SPEAKS.test(node.data))

/** By what says them: what is written in red now. */
function warnings() {
  const all = everyRoot(document).flatMap((root) => [...root.querySelectorAll('*')])
  const shown = all.filter(
    (one) =>
      saysItself(one) &&
      !one.matches('option, script, style') &&
      isRed(one) &&
      one.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
  )
  return new Map(shown.map((one) => [one, tidy(textOf(one)).slice(0, LONGEST)]))
}

let before = new Map()
/** What a field was told once is no standing hint, should it be told the same again. */
const meant = new WeakSet()

export function noteWarnings() {
  before = warnings()
}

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

/** What has become of each field since it was filled in: emptied, or refused by the site. */
export function outcomesOf(refs) {
  const isNew = ([one, text]) => meant.has(one) || before.get(one) !== text
  const found = [...warnings()].filter(isNew)
  const controls =
    found.length === 0
      ? []
      : look().flatMap(({ element, role }) => (role ? { element, place: placeOf(element) } : []))
  const told = new Map(found.map(([one, text]) => [fieldOf(one, controls), { one, text }]))
  return refs.map((ref) => {
    const element = elements.get(Number(ref))?.deref()
    if (!element?.isConnected || !element.checkVisibility()) return { isEmpty: false, refusal: '' }
    const { one, text = '' } = told.get(element) ?? {}
    if (one) meant.add(one)
    return {
      isEmpty: held.has(element) && valueOf(element) === '',
      refusal: text || (isTyped(element) ? ownReason(element) : ''),
    }
  })
}
