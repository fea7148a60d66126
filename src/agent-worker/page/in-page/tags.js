import { parentOf, textOf } from './controls.js'
import { isPainted, isTyped, upFrom, usedIn } from './drawn.js'
import { numberOf } from './references.js'

const CROSS = /\s*[×✕✖✗╳]$/
const WIDEST = 240
const MOST_LEVELS = 5

/** Words that each field has taken one by one, by its number: it is empty again after each of them. */
const taken = new Map()

export const noteWords = (ref, words) =>
  taken.set(Number(ref), [...(taken.get(Number(ref)) ?? []), ...words])

/** All that is there for a field alone. */
const rowOf = (field) =>
  [...upFrom(parentOf(field))].slice(0, MOST_LEVELS).findLast((at) => usedIn(at).length === 1)

/** In a row that has other fields, too, or in none: what stands between this one and its neighbours. */
function betweenNeighbours(field) {
  function towards(side) {
    const all = []
    for (let at = field[side]; at && usedIn(at).length === 0; at = at[side]) all.push(at)
    return all
  }
  return ['previousElementSibling', 'nextElementSibling'].flatMap(towards)
}

/** What a field has taken may stand outside of its frame, before or behind it. */
export function tagsBeside(field) {
  if (!isTyped(field) || field.readOnly) return []
  const known = taken.get(numberOf(field)) ?? []
  const row = rowOf(field)
  const loose = row || known.length === 0 ? [] : betweenNeighbours(field)
  const parts = [row, ...loose].flatMap((one) => (one ? [...one.querySelectorAll('*')] : []))
  const tags = [...loose, ...parts].flatMap((element) => {
    const said = textOf(element)
    const text = said.replace(CROSS, '')
    const isCrossed = text !== '' && text !== said && isPainted(element)
    const isTag = known.includes(text) || (isCrossed && element.clientWidth < WIDEST)
    return isTag ? { element, text } : []
  })
  return tags.filter(({ element }) =>
    tags.every((one) => one.element === element || !element.contains(one.element)),
  )
}
