import { hasArrow } from './arrows.js'
import { hasCaption, parentOf, textOf } from './controls.js'
import { HIGHEST_ROW, isTouchable, isTyped, usedIn } from './drawn.js'
import { isPaintedSwitch } from './switches.js'

const SPEAKS = /[\p{L}\p{N}]/u
const LOWEST_ROW = 24
const MOST_OTHERS = 60
const NARROWEST = 80
/** Each leads somewhere, or does something, by itself. */
const PRESSED = 'a:not([href^=javascript], [href="#"]), button, label, tr, td, [role]'

const isHeld = (one) => getComputedStyle(one).cursor === 'pointer' || isTouchable(one)

/** What opens a sheet may be a link, and what is typed in none. */
const isAlike = ({ classList, localName }, other) =>
  classList[0] === other.classList[0] && (Boolean(classList[0]) || localName === other.localName)

/** The rows above and below one that are drawn alike, also in other parts of the form. */
function othersOf(row) {
  const [name] = row.classList
  const around = name
    ? row.ownerDocument.getElementsByClassName(name)
    : (parentOf(row)?.children ?? [])
  const own = row.getBoundingClientRect()
  return [...around].slice(0, MOST_OTHERS).filter((one) => {
    const { x, y, width } = one.getBoundingClientRect()
    return isAlike(one, row) && x === own.x && width === own.width && y !== own.y
  })
}

/** A part of a form that has rows of its own. */
export function isGroup({ children }) {
  const said = [...children].filter((one) => SPEAKS.test(textOf(one)))
  const [first, second] = said.map((one) => one.getBoundingClientRect())
  return said.length > 1 && isAlike(said[0], said[1]) && first.bottom <= second.top
}

/** What shows its value in a frame of its own is pressed there. */
const isFrame = (one) => {
  const { borderTopWidth, borderLeftWidth } = getComputedStyle(one)
  const { width } = one.getBoundingClientRect()
  return parseFloat(borderTopWidth) > 0 && parseFloat(borderLeftWidth) > 0 && width > NARROWEST
}

/** Words in a line of their own, with nothing to use among them. */
function isRowOfWords(row) {
  if (row.childElementCount === 0 || row.matches(PRESSED) || isGroup(row)) return false
  if ([...row.querySelectorAll('*')].some(isFrame)) return false
  const { height } = row.getBoundingClientRect()
  if (height < LOWEST_ROW || height > HIGHEST_ROW || !SPEAKS.test(textOf(row))) return false
  const isUsed = isHeld(row) ? isTouchable : isHeld
  const isPart = (one) => !isUsed(one) && !isPaintedSwitch(one)
  return usedIn(row).length === 0 && [...row.querySelectorAll('*')].every(isPart)
}

/**
 * Phones' pages listen from afar, and draw no hand over their rows: what opens a sheet is known by the
 * arrow at its end, and by the rows above and below it.
 */
export const opensSheet = (row) => isRowOfWords(row) && othersOf(row).length > 0 && hasArrow(row)

const holdsValue = ({ children }) =>
  [...children].filter((one) => SPEAKS.test(textOf(one))).length > 1

const WIDEST_SIGN = 32
/** Behind its caption, though nothing may stand there yet; a row that only leads on has none. */
const hasPlaceForValue = ({ children }) =>
  [...children].slice(1).some((one) => {
    const { width, height } = one.getBoundingClientRect()
    return SPEAKS.test(textOf(one)) || width === 0 || height === 0 || width > WIDEST_SIGN
  })

/** Rows like it are lists to choose from. */
const asksForChoice = (one) => usedIn(one).length === 0 && holdsValue(one) && hasArrow(one)

/** Where others that hold their caption, too, are typed in, such a row is a field. */
export const isAmongFields = (row) =>
  isRowOfWords(row) &&
  othersOf(row).some((one) => usedIn(one).some(isTyped) && hasCaption(one)) &&
  ((hasPlaceForValue(row) && hasArrow(row)) ||
    (isHeld(row) && (holdsValue(row) || othersOf(row).some(asksForChoice))))
