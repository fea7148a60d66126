import { captionOf, textOf } from './controls.js'
import { drawnFor, upFrom } from './drawn.js'
import { plain } from './fields.js'
import { look } from './look.js'
import { placeOf } from './places.js'
import { find } from './reading.js'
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

const RADIOS = 'input[type=radio], [role=radio]'

/** Of the circles or stars that belong together: the one that is called so, or has that number. */
export function inGroup(ref, wanted) {
  const element = find(ref)
  const around = [...upFrom(element)].find((at) => at.querySelectorAll(RADIOS).length > 1)
  const group = [...(around?.querySelectorAll(RADIOS) ?? [])].toSorted(
    (one, other) => placeOf(drawnFor(one)).x - placeOf(drawnFor(other)).x,
  )
  const isCalled = (one) => plain(textOf(one) || captionOf(one)) === plain(wanted)
  const found = group.find(isCalled) ?? group.find(({ value }) => value === wanted)
  const counted = /^\d{1,2}$/.test(wanted) ? group[Number(wanted) - 1] : undefined
  const one = found ?? counted
  return one ? String(numberOf(one)) : null
}
