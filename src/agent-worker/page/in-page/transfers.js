import { captionBefore, textOf } from './controls.js'
import { tidy, upFrom } from './drawn.js'
import { hiddenBoxOf } from './questions.js'
import { numberOf } from './references.js'

const BOXES = 'input[type=checkbox], [role=checkbox]'
const LISTS = 'select[multiple]'
const MOVERS = 'button, [role=button], input[type=button]'
const MOST_LEVELS = 8

const boxesIn = (side) =>
  [...side.querySelectorAll(BOXES)].filter((one) => !one.querySelector(BOXES))

/** A side may begin with a box for all of it, which is drawn otherwise than those of its entries. */
function hasHead(side) {
  const [first, second] = boxesIn(side)
  const rowOf = (box, other) => [...upFrom(box)].findLast((at) => !at.contains(other))
  const [head, row] = second ? [rowOf(first, second), rowOf(second, first)] : []
  return head?.localName !== row?.localName || head?.classList[0] !== row?.classList[0]
}

/** Two lists side by side, and between them the buttons that move entries from one to the other. */
function sidesFrom(left) {
  const between = left.nextElementSibling
  const right = between?.nextElementSibling
  const isAlike = right?.localName === left.localName && right.classList[0] === left.classList[0]
  if (!isAlike || between.querySelector(BOXES) || !between.querySelector(MOVERS)) return null
  const [own, other] = [left, right].map((one) => one.getBoundingClientRect())
  const isLevel = other.x >= own.right && other.y < own.bottom && own.y < other.bottom
  const isList = [left, right].some((one) => one.querySelector(`${BOXES}, ${LISTS}`))
  return isLevel && isList ? { left, between, right } : null
}

export const isTransfer = (element) => sidesFrom(element) !== null

const sidesOf = (element) =>
  sidesFrom(element) ?? { left: element, between: element, right: element }

/** What each side holds: all that there is to choose from, and what was chosen. */
function entriesOf({ left, right }) {
  const start = hasHead(left) || hasHead(right) ? 1 : 0
  return [left, right].map((side) => {
    const list = side.querySelector(LISTS)
    if (list) return [...list.options].map(({ text }) => ({ text: tidy(text), list, box: null }))
    return boxesIn(side)
      .slice(start)
      .map((box) => ({ text: textOf([...upFrom(box)].find(textOf)), list: null, box }))
  })
}

const textsOf = (entries) => entries.map(({ text }) => text)

export function transferAt(element) {
  const [left, right] = entriesOf(sidesOf(element)).map(textsOf)
  return { value: right.join('、'), options: [...left, ...right] }
}

/** Reads two such lists as the one field that they are: what was only ticked on the left is not chosen yet. */
export function withTransfers(items) {
  const found = new Map()
  const partOf = (element) =>
    [...upFrom(element)]
      .slice(0, MOST_LEVELS)
      .flatMap((at) => [
        at,
        at.previousElementSibling,
        at.previousElementSibling?.previousElementSibling,
      ])
      .find((at) => at && isTransfer(at))
  // Boxes may be drawn over real ones out of sight.
  const isEntry = ({ element, role }) =>
    element.matches(`${BOXES}, ${LISTS}`) || (role === 'clickable' && hiddenBoxOf(element) !== null)
  for (const { element } of items.filter(isEntry)) {
    const left = partOf(element)
    if (left) found.set(left, sidesFrom(left))
  }
  const holderOf = ({ element }) =>
    [...found].find(([, sides]) => Object.values(sides).some((one) => one.contains(element)))?.[0]
  const told = new Set()
  return items.flatMap((item) => {
    const left = holderOf(item)
    if (!left) return item
    if (told.has(left)) return []
    told.add(left)
    const list = { name: captionBefore(left), ...transferAt(left) }
    return { element: left, text: '', role: 'combobox', list }
  })
}

const isOn = (box) => box.checked ?? box.ariaChecked === 'true'

/** What is to be ticked next to have these on the right and no others; null once they are. */
export function nextMove(element, wanted) {
  const [left, right] = entriesOf(sidesOf(element))
  const surplus = right.filter(({ text }) => !wanted.includes(text))
  const moved = surplus.length > 0 ? surplus : left.filter(({ text }) => wanted.includes(text))
  if (moved.length === 0) return null
  const side = surplus.length > 0 ? right : left
  const boxes = side.flatMap((one) =>
    one.box && isOn(one.box) !== moved.includes(one) ? one.box : [],
  )
  const list = moved[0].list
  return {
    isBack: surplus.length > 0,
    list: list ? String(numberOf(list)) : null,
    texts: textsOf(moved),
    boxes: boxes.map((box) => String(numberOf(box))),
  }
}

const FORTH = /[>→»›]|right/i
const BACK = /[<←«‹]|left/i

/** The buttons between them that can be pressed, those that point the right way first; the longest moves all. */
export function moversOf(element, isBack) {
  const { between } = sidesOf(element)
  const signOf = (one) => textOf(one) || one.value || one.innerHTML
  const awayness = (one) => Number((isBack ? FORTH : BACK).test(signOf(one)))
  return [...between.querySelectorAll(MOVERS)]
    .filter((one) => !one.matches(':disabled'))
    .toSorted(
      (one, other) => awayness(one) - awayness(other) || signOf(one).length - signOf(other).length,
    )
    .map((one) => String(numberOf(one)))
}
