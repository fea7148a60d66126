import { captionOf } from './controls.js'
import { HIGHEST_ROW, isTyped, upFrom, usedIn } from './drawn.js'

const MOST_ROOMS = 5

/** A number may have a field for each of its groups, which say nothing but how many digits they take. */
export function roomsWith(field) {
  const hasRoom = (one) => isTyped(one) && one.maxLength > 1 && !one.readOnly && !one.placeholder
  if (!field.matches('input') || !hasRoom(field)) return []
  const around = [...upFrom(field)].slice(1, 4).find((at) => usedIn(at).length > 1)
  const fields = around ? usedIn(around) : []
  const isRow = fields.length <= MOST_ROOMS && around?.getBoundingClientRect().height < HIGHEST_ROW
  const isOne = (one) => hasRoom(one) && captionOf(one) === captionOf(field)
  return isRow && fields.every(isOne) ? fields : []
}

/** What belongs into each of them, where a number fills them all. */
export function partsFor(field, digits) {
  let from = 0
  const parts = roomsWith(field).map((one) => {
    from += one.maxLength
    return { one, text: digits.slice(from - one.maxLength, from) }
  })
  return parts[0]?.one === field && from === digits.length ? parts : []
}
