import { placeOf } from './boxes.js'
import { captionOf, textOf } from './controls.js'
import { beginAt, beginPressAt } from './doing.js'
import { everyRoot, upFrom, usedIn } from './drawn.js'
import { allHeard, gapBetween, hearFor, isPressed, sayingsIn } from './hearing.js'
import { heldThen } from './holding.js'
import { look } from './look.js'
import { isRed, isTyped, noteMark, wrongOnes } from './marks.js'
import { elements } from './references.js'
import { plain } from './wording.js'

const NEAR = 60
const LONGEST = 80

/** All that can be read now, by what says it. */
const sayings = () =>
  everyRoot(document)
    .flatMap(sayingsIn)
    .filter(({ element }) =>
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
    )

/** Counts and clocks say the same with another number. */
const sayingOf = (text) => text.replace(/\d+/g, '0')

let before = new Set()
/** What was once said to a field is no standing hint, should it be said again. */
const refusals = new Set()

const isNew = ({ text }) => refusals.has(text) || !before.has(sayingOf(text))

/** Before a control is filled in: what the page says and shows by then is not about what comes. */
export function beginFilling(ref, isFirst) {
  if (isFirst) before = new Set(sayings().map(({ text }) => sayingOf(text)))
  beginAt(ref, isFirst)
  hearFor(ref, isFirst)
  const element = elements.get(Number(ref))?.deref()
  if (element) noteMark(element)
}

/** The same before a button is pressed. */
export function beginPressing(ref) {
  before = new Set(sayings().map(({ text }) => sayingOf(text)))
  beginPressAt(ref)
  hearFor(ref, true)
}

/** What the page has laid over itself for a moment since then. */
export const saidOver = (ref) =>
  allHeard()
    .filter((one) => isNew(one) && one.isOver && one.ref === String(ref))
    .map(({ text }) => text)

/** What has come since, in red: what was there and has only changed its colour may be chosen now. */
const warnings = () =>
  sayings()
    .filter((one) => isNew(one) && !isPressed(one))
    .filter(({ element }) => isRed(getComputedStyle(element).color))

const controlsOnPage = () =>
  look().flatMap(({ element, role }) =>
    role
      ? {
          element,
          place: placeOf(element, element.getBoundingClientRect()),
          caption: captionOf(element).replace(/[\s*:：]/g, ''),
        }
      : [],
  )

/** The controls that a message names as clearly as any. */
function namedIn(text, controls) {
  const named = controls.filter(({ caption }) => caption.length > 1 && text.includes(caption))
  const longest = Math.max(...named.map(({ caption }) => caption.length))
  return named.filter(({ caption }) => caption.length === longest)
}

/** A message is for the control that it names, or else for the one that it stands nearest to. */
function fieldOf({ element, text }, controls) {
  const named = namedIn(text, controls)
  if (named.length === 1) return named[0].element
  const place = placeOf(element)
  const [nearest] = (named.length > 0 ? named : controls)
    .map((one) => ({ element: one.element, gap: gapBetween(one.place, place) }))
    .toSorted((one, other) => one.gap - other.gap)
  return nearest && nearest.gap < NEAR ? nearest.element : null
}

/** What lies over the page for a moment is for the control that was answered then, if it names no other. */
function isToldTo(element, ref, message, controls) {
  if (!message.layer) return fieldOf(message, controls) === element
  const named = namedIn(message.text, controls)
  return named.length > 0
    ? named.some((one) => one.element === element)
    : message.ref === String(ref)
}

/** Some fields take more than they may hold, and only count it: 13/10. */
function countOver(element) {
  const alone = [...upFrom(element)].slice(1, 4).filter((at) => usedIn(at).length === 1)
  const [said, length, most] =
    alone.map((at) => /(\d+)\s*\/\s*(\d+)\s*字?$/.exec(textOf(at))).find(Boolean) ?? []
  const isOver = Number(length) === element.value.length && Number(length) > Number(most)
  return isOver ? `字数超出（${said}）` : ''
}

/** Why the browser itself would not send it, or else the count beside it. */
const ownReason = (element) =>
  element.matches('input, textarea') && !element.form?.noValidate && !element.validity.valid
    ? element.validationMessage
    : countOver(element)

/** What was chosen may stand there in red, with a cross to give it up. */
function isPartOf(text, value) {
  const [said, given] = [plain(text), plain(value)]
  return given.includes(said) || (said.includes(given) && said.length < given.length + 3)
}

function refusalOf(element, said) {
  const refusal = said.find((one) => one.field === element)?.text ?? ''
  if (refusal) refusals.add(refusal)
  return refusal.slice(0, LONGEST) || (isTyped(element) ? ownReason(element) : '')
}

/** What has become of each field since it was filled in, and what the page has said of it. */
export function outcomesOf(filled) {
  const [red, heard] = [warnings(), allHeard().filter(isNew)]
  const controls = red.length + heard.length > 0 ? controlsOnPage() : []
  const warned = red.map((one) => ({ ...one, field: fieldOf(one, controls) }))
  const all = filled.map(({ ref }) => elements.get(Number(ref))?.deref())
  const wrong = wrongOnes(all.filter((one) => one?.isConnected))
  return filled.map(({ ref, value }, at) => {
    const element = all[at]
    const isThere = element?.isConnected && element.checkVisibility()
    const isOther = ({ text }) => !isPartOf(text, value)
    return {
      ...heldThen(ref, isThere ? element : null),
      refusal: isThere ? refusalOf(element, warned.filter(isOther)) : '',
      isMarked: wrong.includes(element),
      messages: heard
        .filter((one) => isOther(one) && isToldTo(element, ref, one, controls))
        .map(({ text, isOver }) => ({ text, isOver })),
    }
  })
}
