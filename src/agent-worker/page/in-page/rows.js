import { captionOf } from './controls.js'
import { drawnFor } from './drawn.js'
import { look } from './look.js'
import { placeOf } from './places.js'
import { numberOf } from './references.js'

const LISTS = 'select, [role=combobox], [aria-haspopup], input[readonly]'

/** Where a list stands: by that it is known again when choosing has drawn it anew. */
export const placeIn = (element) => ({ ...placeOf(drawnFor(element)), caption: captionOf(element) })

/** The list beside another one, or below it under the same caption. */
export function listAfter({ x, y, width, height, caption }) {
  const lists = look()
    .filter(({ element, role }) => role === 'clickable' || element.matches(LISTS))
    .map(({ element }) => ({ element, ...placeIn(element) }))
  const isBeside = (one) =>
    one.x >= x + width - 2 && Math.abs(one.y + one.height / 2 - y - height / 2) < height / 2
  const isBelow = (one) =>
    one.y >= y + height - 2 && one.y < y + height * 3 && one.caption === caption
  const [next] = lists.filter(isBeside).toSorted((one, other) => one.x - other.x)
  const found = next ?? lists.find(isBelow)
  return found ? String(numberOf(found.element)) : null
}
