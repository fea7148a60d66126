import { placeOf } from './boxes.js'
import { choicesWith } from './choices.js'
import { isOn } from './control.js'
import { captionOf, textOf } from './controls.js'
import { drawnFor, fieldsIn, isChoice, isHiddenChoice, upFrom, usedIn } from './drawn.js'
import { cellOf } from './grids.js'
import { look } from './look.js'
import { companionsOf, hiddenBoxOf, questionOf } from './questions.js'
import { fieldAsRead, find } from './reading.js'
import { elements, numberOf } from './references.js'
import { isPaintedSwitch } from './switches.js'
import { isKindOf, plain } from './wording.js'

const LISTS = 'select, [role=combobox], [aria-haspopup], input[readonly]'

const HIGHEST_ROW = 200

/** Where a list stands: by that it is known again when choosing has drawn it anew. */
export function placeIn(element) {
  const holder = [...upFrom(element)].find((at) => placeOf(at).height > HIGHEST_ROW)
  const { y: from } = placeOf(holder ?? document.body)
  const caption = captionOf(element)
  return { ...placeOf(drawnFor(element)), caption, holder: holder ? numberOf(holder) : 0, from }
}

const IS_AREA = /^(省|市|区|县|州|城市|地区)/

/** Lists side by side may answer two questions, each with a caption of its own. */
const isOfSame = (caption, other) =>
  other === '' || IS_AREA.test(other) || caption.slice(0, 2) === other.slice(0, 2)

/** The list beside another one, or below it under the same caption; the page may have moved since. */
export function listAfter({ x, y: oldY, width, height, caption, holder, from }) {
  const around = elements.get(holder)?.deref() ?? document.body
  const y = oldY + placeOf(around).y - from
  const lists = look()
    .filter(({ element, role }) => role === 'clickable' || element.matches(LISTS))
    .map(({ element }) => ({ element, ...placeIn(element) }))
  const isBeside = (one) =>
    one.x >= x + width - 2 &&
    (!one.element.matches('select') || isOfSame(caption, one.caption)) &&
    Math.abs(one.y + one.height / 2 - y - height / 2) < height / 2
  const isBelow = (one) =>
    one.y >= y + height - 2 && one.y < y + height * 3 && one.caption === caption
  const [next] = lists.filter(isBeside).toSorted((one, other) => one.x - other.x)
  const found = next ?? lists.find(isBelow)
  return found ? String(numberOf(found.element)) : null
}

const UNITS = '年月日'
const PART = /^(?:请?选择)?\s*\d{0,4}\s*([年月日])份?$/

/** Drawn lists for the numbers of a date say by what they show which one they have: 2027年, 月. */
export function datePartsFrom(ref) {
  const parts = []
  for (let next = ref; next; next = listAfter(placeIn(find(next)))) {
    const [, unit] = PART.exec(textOf(find(next))) ?? []
    const last = parts.at(-1)
    if (!unit || (last && UNITS.indexOf(unit) !== UNITS.indexOf(last.unit) + 1)) break
    parts.push({ ref: String(next), unit })
  }
  return parts.length > 1 ? parts : []
}

const BOXES = ['input[type=radio], [role=radio]', 'input[type=checkbox], [role=checkbox]']
const isTyped = (field) => !isChoice(field)

/** Without the mark that some draw for what is chosen. */
const saidBy = (one) =>
  plain(textOf(one) || captionOf(one)).replace(/^[\p{So}\p{Co}√]+|[\p{So}\p{Co}√]+$/gu, '')

/** Boxes of one kind that may belong together, the nearest first; a question may ask for a word beside them. */
function* boxesAround(element, kind) {
  yield [element]
  const { name } = element
  const root = element.form ?? element.getRootNode()
  const named = name ? [...root.querySelectorAll(kind)].filter((one) => one.name === name) : []
  const own = element.closest('[role=radiogroup]')?.querySelectorAll(kind)
  if (named.length > 1 || own) {
    yield named.length > 1 ? named : [...own]
    return
  }
  for (const at of upFrom(element)) {
    if (usedIn(at).filter(isTyped).length > 1) return
    const all = [...at.querySelectorAll(kind)]
    if (all.length > 1) yield all
  }
}

/** What is drawn side by side in the same way, as pills are. */
function* pillsAround(element) {
  if (!saidBy(element) || element.matches('[role=combobox], [aria-haspopup]')) return
  if (isPaintedSwitch(element)) return
  for (const at of [...upFrom(element)].slice(0, 3)) {
    const isAlike = (one) =>
      one.localName === at.localName &&
      one.checkVisibility() &&
      textOf(one) !== '' &&
      fieldsIn(one).every(isHiddenChoice)
    const all = [...(at.parentElement?.children ?? [])].filter(isAlike)
    if (all.length > 1) yield all.map((one) => (one === at ? element : one))
  }
}

/** In a table of choices each is called after its row, and then after its column. */
function saidByColumn(group) {
  const [first = '', ...others] = group.map(saidBy)
  let shared = first.length
  for (const one of others) while (!one.startsWith(first.slice(0, shared))) shared -= 1
  return group.map((one) => saidBy(one).slice(shared))
}

/** Named exactly so, or the only one that begins so. */
function findCalled(group, name) {
  const wanted = plain(name)
  const isNear = (said) =>
    said !== '' && (said.startsWith(wanted) || wanted.startsWith(said) || isKindOf(wanted, said))
  const near = group.filter((one) => isNear(saidBy(one)))
  const exact = group.find((one) => saidBy(one) === wanted)
  return exact ?? (near.length === 1 ? near[0] : group[saidByColumn(group).indexOf(wanted)])
}

/** Of a row in a table of marks: those below these headings. */
function inColumns(row, names) {
  const columns = row.map((one) => plain(cellOf(one)?.column))
  const found = names.map((name) => row[columns.indexOf(plain(name))])
  return found.includes(undefined) ? null : found.map((one) => String(numberOf(one)))
}

/** Of the choices that stand together with one, or are the one: those with these names, if all are there. */
export function calledSo(ref, names) {
  const element = find(ref)
  const cell = cellOf(element)
  if (cell) return inColumns(cell.row, names)
  const kind = BOXES.find((one) => element.matches(one))
  for (const group of kind ? boxesAround(element, kind) : pillsAround(element)) {
    const found = names.map((name) => findCalled(group, name))
    if (!found.includes(undefined)) return found.map((one) => String(numberOf(one)))
  }
  return null
}

/** Chosen for the same question, but not among the names that were given as its answer. */
export function othersOn(ref, names) {
  const element = find(ref)
  if (cellOf(element) || element.matches(BOXES[0])) return []
  const groups = element.matches(BOXES[1])
    ? [companionsOf(element, BOXES[1])]
    : pillsAround(element)
  for (const group of groups) {
    const named = names.map((name) => findCalled(group, name))
    if (named.includes(undefined)) continue
    const others = group.filter((one) => !named.includes(one) && isOn(one))
    return others.map((one) => ({
      ref: String(numberOf(one)),
      text: textOf(one) || captionOf(one),
    }))
  }
  return []
}

/** What may be pressed for a question beside one: to open such a thing would choose it. */
export function pillsBeside(ref) {
  const element = find(ref)
  const isOfQuestion = () =>
    choicesWith(element) !== null || questionOf(element, 'clickable').question !== undefined
  const isPill = !fieldAsRead(ref) && (hiddenBoxOf(element) !== null || isOfQuestion())
  const [group = []] = isPill ? pillsAround(element) : []
  return group.map(saidBy)
}

/** What the circles are called that stand together with one. */
export function namesBeside(ref) {
  const element = find(ref)
  const group = [...boxesAround(element, BOXES[0])].find(({ length }) => length > 1) ?? []
  return group.map((one) => textOf(one) || captionOf(one))
}

/** Of the circles or stars that belong together: the one with that value or number, from left to right. */
export function atPlace(ref, wanted) {
  const element = find(ref)
  const kind = BOXES[0]
  const around = [...upFrom(element)].find((at) => at.querySelectorAll(kind).length > 1)
  const group = [...(around?.querySelectorAll(kind) ?? [])].toSorted(
    (one, other) => placeOf(drawnFor(one)).x - placeOf(drawnFor(other)).x,
  )
  const counted = /^\d{1,2}$/.test(wanted) ? group[Number(wanted) - 1] : undefined
  const one = group.find(({ value }) => value === wanted) ?? counted
  return one ? String(numberOf(one)) : null
}
