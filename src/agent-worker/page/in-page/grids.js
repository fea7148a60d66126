import { placeOf } from './boxes.js'
import { textBefore, textOf } from './controls.js'
import { numberOf } from './references.js'
import { isMarked, vividnessOf } from './values.js'

const LEVEL = 6
const HIGHEST_MARK = 48

const middleOf = ({ x, width }) => x + width / 2
const lineOf = ({ y, height }) => y + height / 2
const isLevel = (one, other) => Math.abs(lineOf(one) - lineOf(other)) < LEVEL

const isMark = ({ role, text, element }) => role === 'clickable' && !text && !textOf(element)

/** Marks without a word, side by side with nothing between them. */
function rowsOfMarks(items) {
  /** @typedef {{ element: Element, place: ReturnType<typeof placeOf> }} Mark */
  /** @type {Mark[][]} */
  const rows = []
  /** @type {Mark[]} */
  let row = []
  for (const item of items) {
    const place = isMark(item) ? placeOf(item.element) : null
    const isNext = place && row.length > 0 && isLevel(row[0].place, place)
    if (place && !isNext) rows.push((row = []))
    if (place) row.push({ element: item.element, place })
    else row = []
  }
  return rows.filter(({ length }) => length > 1 && length < 12)
}

/** The words that stand above a row, one over each of its marks. */
function headingsOver(row, texts) {
  const [first, second] = row
  const reach = Math.abs(middleOf(second.place) - middleOf(first.place)) / 2
  const above = texts.filter(({ place }) => place.y + place.height <= first.place.y + LEVEL)
  const isOver = (mark, text) => Math.abs(middleOf(mark.place) - middleOf(text.place)) < reach
  const nearest = above.filter((text) => isOver(first, text)).at(-1)
  if (!nearest) return null
  const heads = row.map((mark) =>
    above.findLast((text) => isOver(mark, text) && isLevel(text.place, nearest.place)),
  )
  return heads.every(Boolean) && new Set(heads).size === row.length ? heads : null
}

/** @type {WeakMap<Element, { name: string, column: string, question: string, row: Element[] }>} */
const cells = new WeakMap()

/** Notes the marks of tables of choices, each with the words of its row and its column. */
export function noteCells(items) {
  const rows = rowsOfMarks(items).filter(([{ place }]) => place.height < HIGHEST_MARK)
  if (rows.length === 0) return
  const texts = items.flatMap(({ element, text }) =>
    text ? { text, place: placeOf(element) } : [],
  )
  for (const row of rows) {
    const heads = headingsOver(row, texts)
    if (!heads) continue
    const [{ element, place }] = row
    const beside = texts.findLast((one) => isLevel(one.place, place) && one.place.x < place.x)
    const question = beside?.text ?? textBefore(element)
    for (const [at, mark] of row.entries()) {
      const column = heads[at].text
      const all = row.map((one) => one.element)
      cells.set(mark.element, { name: `${question} ${column}`.trim(), column, question, row: all })
    }
  }
}

export const cellOf = (element) => cells.get(element)

/** By its class, or as the only one of its row that is filled. */
function isChosen(element, row) {
  if (isMarked(element)) return true
  const own = vividnessOf(element)
  const others = row.filter((one) => one !== element).map(vividnessOf)
  return !element.matches(':hover') && others.every((one) => one === others[0] && one < own)
}

const isRound = (element) =>
  element.querySelector('circle') !== null ||
  [undefined, '::before', '::after'].some(
    (part) => parseFloat(getComputedStyle(element, part).borderTopLeftRadius) > 5,
  )

/** Such a mark as it is read: as the circle or the box that it is drawn as. */
export function readCell(element, { name, question, row }) {
  return {
    ref: String(numberOf(element)),
    role: isRound(element) ? 'radio' : 'checkbox',
    name,
    states: isChosen(element, row) ? ['checked'] : [],
    set: numberOf(row[0]),
    question,
    isOneOfMany: isRound(element),
  }
}
