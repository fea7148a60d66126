import {
  boxesWith,
  captionOf,
  hasCaption,
  parentOf,
  saysStates,
  textBefore,
  textOf,
} from './controls.js'
import { fieldsIn, isChoice, upFrom, usedIn } from './drawn.js'
import { elementAt, numberOf } from './references.js'
import { roomsWith } from './rooms.js'

const BOXES = 'input[type=checkbox], [role=checkbox]'
const CIRCLES = 'input[type=radio], [role=radio]'
const HIGHEST_ROW = 160

/** Components often keep the real box within the drawn one. */
const outermost = (box, kind) => parentOf(box)?.closest(kind) ?? box

/** Signs of an icon's font are no words. */
const wordsIn = (element) => textOf(element).replace(/[^\p{L}\p{N}]/gu, '')

/** The real box or circle out of sight, before the words that are drawn for it. */
export function hiddenBoxOf(element) {
  const said = wordsIn(element)
  for (const at of [...upFrom(element)].slice(0, 4)) {
    if (wordsIn(at) !== said) return null
    const before = at.previousElementSibling
    const [box, ...others] = before && textOf(before) === '' ? fieldsIn(before) : []
    if (box && others.length === 0 && isChoice(box)) return box.checkVisibility() ? null : box
  }
  return null
}

/** Alone in its cell, without a word of its own. */
const isBare = (box) => {
  const cell = box.closest('td')
  return cell !== null && textOf(cell) === ''
}

/** The boxes or circles that answer one question: they share a name, or nothing else lies between them. */
export function companionsOf(element, kind) {
  const boxesIn = (root) =>
    [...root.querySelectorAll(kind)].filter((one) => outermost(one, kind) === one)
  const { name, form } = element
  const named = name
    ? [...element.getRootNode().querySelectorAll(kind)].filter(
        (one) => one.name === name && one.form === form,
      )
    : []
  // Boxes without words in a table are asked row by row.
  const row = element.closest('tr')
  const beside = row && named.every(isBare) ? named.filter((one) => row.contains(one)) : []
  if (beside.length > 1) return beside
  if (named.length > 1) return named
  const box = outermost(element, kind)
  for (const at of upFrom(parentOf(box))) {
    if (usedIn(at).some((field) => !field.matches(kind) && !field.closest(kind))) break
    const all = boxesIn(at)
    if (all.length > 1) return all
    if (hasCaption(at)) break
  }
  return [box]
}

/** What stands before all of them; the first one's own words may stand there, too. */
function captionBefore(members) {
  const [first] = members
  const last = members.at(-1)
  const row = first.closest('tr')
  // What heads the row of a table may be no more than a time: 8:00-11:30.
  const head = row?.contains(last) && isBare(first) && isBare(last) ? textOf(row.cells[0]) : ''
  if (head) return head
  let part = first
  while (parentOf(part) && !parentOf(part).contains(last)) part = parentOf(part)
  const before = textBefore(part)
  return before === captionOf(first) ? textBefore(parentOf(part)) : before
}

function questionOfBox(element, kind) {
  const members = companionsOf(element, kind)
  const [first, next] = members
  if (!next) return { set: numberOf(first) }
  const isOneOfMany = first.name ? first.name === next.name : false
  return { set: numberOf(first), question: captionBefore(members), isOneOfMany }
}

/** The class of a chosen one may be its only one. */
function isRowOfAlikes({ children }, element) {
  const all = [...children].filter(({ localName }) => localName === element.localName)
  const named = all.filter((one) =>
    one.classList.length > 0
      ? [...one.classList].some((name) => element.classList.contains(name))
      : element.classList.length === 0,
  )
  const isLoose = all.every(({ classList }) => classList.length <= 1)
  return named.length > 1 || (isLoose && all.length > 2)
}

/** The row of words, or of marks without any, that are drawn alike. */
function rowOf(element) {
  const said = textOf(element)
  for (const at of [...upFrom(element)].slice(0, 4)) {
    if (textOf(at) !== said) break
    const around = parentOf(at)
    if (around && isRowOfAlikes(around, at)) return around
  }
  return null
}

/** Options that are drawn side by side, or a single word such as 是, behind the caption of their row. */
function questionOfWord(element) {
  const row = rowOf(element)
  const said = textOf(element)
  if (!row && (said === '' || !saysStates(said))) return {}
  const first = row?.firstElementChild ?? element
  const caption = textBefore(first)
  const around = [...upFrom(parentOf(first))].slice(0, 4).find((at) => textOf(at).includes(caption))
  const isBeside = caption !== '' && around?.getBoundingClientRect().height < HIGHEST_ROW
  if (!isBeside || usedIn(around).some((field) => !isChoice(field))) return {}
  return { set: numberOf(row ?? element), question: caption }
}

/** What belongs together as the answer to one question, and the question where each has words of its own. */
export function questionOf(element, role) {
  if (role === 'radio') return questionOfBox(element, CIRCLES)
  if (role === 'checkbox') return questionOfBox(element, BOXES)
  if (/^(clickable|option)$/.test(role)) return questionOfWord(element)
  // A number with a box for each of its characters.
  const [first] = role === 'textbox' ? [...boxesWith(element), ...roomsWith(element)] : []
  return first ? { set: numberOf(first) } : {}
}

/** Circles in components of their own know nothing of each other. */
export function joinLoneCircles(nodes) {
  for (const [at, node] of nodes.entries()) {
    const before = nodes[at - 1]
    const isNext = node.role === 'radio' && before?.role === 'radio' && node.question === undefined
    if (!isNext || before.set === node.set) continue
    before.question ??= textBefore(elementAt(before.ref))
    Object.assign(node, { set: before.set, question: before.question })
  }
  return nodes
}
