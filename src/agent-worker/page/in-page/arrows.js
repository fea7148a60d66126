import { textOf } from './controls.js'
import { REMOVES } from './values.js'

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
  const { content, width } = getComputedStyle(frame, '::after')
  const { backgroundImage, backgroundPositionX } = getComputedStyle(frame)
  // A folder's sign stands before its name.
  const isAtEnd = /right|calc|[5-9]\d%|100%|\d{2,}px/.test(backgroundPositionX)
  return (
    DOWN.test(textOf(frame)) ||
    (backgroundImage !== 'none' && isAtEnd) ||
    (!/^(none|normal)$/.test(content) && parseFloat(width) <= LARGEST_ARROW) ||
    [...frame.querySelectorAll('*')].some(isArrow)
  )
}
