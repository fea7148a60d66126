import { saysOnward } from '@/platform/page-controls/button-words.js'
import { hasCaption, parentOf, textBefore, textOf } from './controls.js'
import { hasSize, isChoice, isPainted, isTyped, upFrom, usedIn } from './drawn.js'
import { CHANGES } from './entries.js'
import { numberOf } from './references.js'
import { isMarked } from './values.js'

const SPEAKS = /[\p{L}\p{N}]/u
const LONGEST = 24
const MOST_LEVELS = 4
/** More of them are a list that something has opened. */
const MOST = 40
/** Between a caption and what it asks about. */
const NEAR = 60
/** Lead through a page, or open something, and may stand in such a row, too. */
const LEADS =
  'nav *, header *, footer *, aside *, [role=tab], [role=tab] *, [role^=menuitem], [aria-haspopup], [role=combobox] *, a[href]:not([href^=javascript], [href="#"], [href=""])'

const isHeld = (one) => getComputedStyle(one).cursor === 'pointer'

const isAlike = (one, other) =>
  one.localName === other.localName &&
  (one.classList[0] === other.classList[0] || one.classList.length + other.classList.length < 2)

const isAnswered = (field) => !isChoice(field) && !/button|submit/.test(field.type)

/** Words side by side that are drawn alike, of which this is one. */
function rowOf(element) {
  const said = textOf(element)
  for (const at of [...upFrom(element)].slice(0, MOST_LEVELS)) {
    const beside = parentOf(at)?.children ?? []
    if (textOf(at) !== said || beside.length > MOST) return []
    const isOfRow = (one) => isAlike(one, at) && hasSize(one) && SPEAKS.test(textOf(one))
    const all = [...beside].filter(isOfRow)
    if (all.length > 1) return all
  }
  return []
}

const HIGHEST = 160

const holdsField = (part) =>
  usedIn(part).some(isAnswered) || part.querySelector('iframe, [contenteditable]') !== null
const isFieldRow = (one) => holdsField(one) && hasCaption(one)
/** A caption that stands loosely before its field. */
const isHead = (one) => !holdsField(one) && usedIn(one.nextElementSibling ?? one).some(isAnswered)

/** What holds such a row, or stands loosely before it: the next ones may have no other neighbours. */
const known = new WeakSet()
/** Once a row was read as a question, it is one, whatever is chosen. */
const questions = new Set()

/** Whether others that are drawn like the caption of a row, or the whole of it, belong to fields, or it stands beside one. */
function isAmongFields(unit, next) {
  const [name] = unit.classList
  const alike = name
    ? unit.ownerDocument.getElementsByClassName(name)
    : (parentOf(unit)?.children ?? [])
  const beside = [unit.previousElementSibling, next.nextElementSibling].filter(Boolean)
  const isLow = (one) => one.getBoundingClientRect().height < HIGHEST
  return (
    [...alike].some(
      (one) => one !== unit && isAlike(one, unit) && (isFieldRow(one) || isHead(one)),
    ) || beside.some((one) => known.has(one) || (isLow(one) && isFieldRow(one)))
  )
}

/** Such a row stands in a form as fields do: with its caption in a part of its own, or loosely below it. */
function isInForm(row, caption) {
  const [first] = row
  let part = parentOf(first)
  const around = [...upFrom(part)].slice(0, MOST_LEVELS).filter((at) => !holdsField(at))
  for (const at of around) {
    // What is pressed as a whole only shows its parts.
    if (textOf(at).includes(caption) && isHeld(at)) return false
    if (textOf(at).includes(caption) && isAmongFields(at, at)) return Boolean(known.add(at))
    part = at
  }
  if (isAskedAlone(row) || (row.length > 2 && isInWindow(row))) return true
  const head = part.previousElementSibling
  if (!head || textOf(head) !== caption || holdsField(head)) return false
  const gap = part.getBoundingClientRect().top - head.getBoundingClientRect().bottom
  return gap < NEAR && isAmongFields(head, part) && Boolean(known.add(part))
}

/** A window without fields asks one question. */
const isInWindow = ([first]) =>
  [...upFrom(first)].some(
    (at) =>
      (getComputedStyle(at).position === 'fixed' || at.matches('dialog, [role=dialog]')) &&
      !holdsField(at),
  )

const STEPS = /^(([上下]一(?!页).{1,2})|继续|next|continue|previous|back)$/i

/** "4 / 7" */
const PLACE = /^第?\s*\d+\s*[/／]\s*\d+\s*[题步]?$/

/** Questionnaires show one question at a time, and buttons for those around it, or how far one is. */
function isAskedAlone([first]) {
  const { ownerDocument: page } = first
  const tellsPlace = () =>
    [...upFrom(parentOf(first))]
      .slice(0, MOST_LEVELS)
      .some((at) => [...at.children].some((one) => PLACE.test(textOf(one))))
  return (
    usedIn(page.body).every((one) => !isAnswered(one)) &&
    ([...page.querySelectorAll('button, [role=button]')].some((one) => STEPS.test(textOf(one))) ||
      tellsPlace())
  )
}

const LOOK = ['color', 'backgroundColor', 'borderTopColor', 'fontWeight']
const lookOf = (one) => LOOK.map((name) => getComputedStyle(one)[name]).join()
/** The pointer changes how something looks, and not what the page has written on it. */
const marksOf = (one) =>
  one
    .getAttributeNames()
    .map((name) => one.getAttribute(name))
    .join()

/** By its mark, or as the only one of its row that looks otherwise: of two, the one that is called more. */
export function isChosenIn(row, element) {
  const one = row.find((at) => at.contains(element) || element.contains(at))
  const others = row.filter((at) => at !== one)
  if (isMarked(element) || isMarked(one)) return true
  if (others.some(isMarked)) return false
  const tells = row.some((at) => at.matches(':hover')) ? marksOf : lookOf
  const isOdd = others.every(
    (other) => tells(other) === tells(others[0]) && tells(other) !== tells(one),
  )
  return isOdd && (row.length > 2 || one.classList.length > others[0].classList.length)
}

/** A list of jobs is narrowed by such rows, too: all there is to type in then is what to search for. */
const isNarrowing = (row) =>
  isChosenIn(row, row[0]) && usedIn(row[0].ownerDocument.body).filter(isTyped).length < 2

/** Shows more or changes something: nobody answers with that. */
const isAct = (text) => saysOnward(text.toLowerCase()) || CHANGES.test(text)

/** The words that answer a question of the form without a box or a circle, of which this is one. */
export function choicesWith(element) {
  const row = rowOf(element)
  const texts = row.map(textOf)
  if (row.length < 2 || texts.some((text) => text.length > LONGEST || isAct(text))) return null
  if (row.some((one) => one.matches(LEADS) || usedIn(one).length > 0)) return null
  // Two words without a frame may as well be pressed for what they do.
  if (row.length < 3 && !row.some((one) => isPainted(one) || isMarked(one))) return null
  const caption = textBefore(row[0])
  if (caption === '' || !isInForm(row, caption)) return null
  if (!questions.has(caption) && isNarrowing(row)) return null
  questions.add(caption)
  return { row, caption }
}

/** Says itself that more than one may be chosen. */
const SEVERAL = /多选|最多|至多/

export function readChoice(element, { row, caption }) {
  const isSeveral = SEVERAL.test(caption) || row.filter((one) => isChosenIn(row, one)).length > 1
  return {
    ref: String(numberOf(element)),
    role: isSeveral ? 'checkbox' : 'radio',
    name: textOf(element),
    states: isChosenIn(row, element) ? ['checked'] : [],
    set: numberOf(parentOf(row[0])),
    question: caption,
    isOneOfMany: true,
  }
}
