import { textOf } from './controls.js'
import { REMOVES } from './wording.js'

const SPEAKS = /[\p{L}\p{N}]/u
const LARGEST_ARROW = 32
const REACH_OF_ARROW = 48
/** What hangs down from a list may be a sign behind its words. */
const DOWN = /[▾▼▽⌄﹀∨]$/

/** A sign without words at the right end, and not the one that takes an entry out again. */
export function hasArrow(frame) {
  const { right } = frame.getBoundingClientRect()
  const isArrow = (one) => {
    const { x, width, height } = one.getBoundingClientRect()
    const isSmall = width >= 4 && height >= 4 && Math.max(width, height) <= LARGEST_ARROW
    const isSign = !SPEAKS.test(textOf(one)) && !REMOVES.test(textOf(one))
    return isSmall && x + width / 2 > right - REACH_OF_ARROW && isSign
  }
  /** Styles draw it behind the last part of a row, too. */
  const isDrawnBehind = (one) => {
    const { content, width } = getComputedStyle(one, '::after')
    const isAtEnd = one.getBoundingClientRect().right > right - REACH_OF_ARROW
    return isAtEnd && !/^(none|normal)$/.test(content) && parseFloat(width) <= LARGEST_ARROW
  }
  const { backgroundImage, backgroundPositionX } = getComputedStyle(frame)
  // A folder's sign stands before its name.
  const isAtEnd = /right|calc|[5-9]\d%|100%|\d{2,}px/.test(backgroundPositionX)
  return (
    DOWN.test(textOf(frame)) ||
    (backgroundImage !== 'none' && isAtEnd) ||
    isDrawnBehind(frame) ||
    [...frame.querySelectorAll('*')].some((one) => isArrow(one) || isDrawnBehind(one))
  )
}
