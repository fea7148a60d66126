import type { NamedLine } from './naming/name-lines'

const isForeign = ({ line }: NamedLine) => !/\p{Script=Han}/u.test(line.text)
const tellsOfSchools = (named: NamedLine[]) =>
  named.some(({ section, role }) => section === 'edu' && role === 'b')

const shareOf = (named: NamedLine[]) => named.filter(isForeign).length / named.length

/** Whether both parts are whole résumés, the first one in Chinese. */
const isTwice = (own: NamedLine[], other: NamedLine[]) =>
  tellsOfSchools(own) && tellsOfSchools(other) && shareOf(own) < 0.5 && shareOf(other) > 0.9

/** Where a text changes from one language to the other, if it does. */
function findChange(named: NamedLine[]): number {
  const values = named.map((one) => (isForeign(one) ? -1 : 1))
  const all = values.reduce((sum, value) => sum + value, 0)
  let [above, widest, change] = [0, 0, 0]
  for (const [at, value] of values.entries()) {
    above += value
    const difference = Math.abs(2 * above - all)
    if (difference >= widest) [widest, change] = [difference, at + 1]
  }
  return change
}

/** Some add their whole résumé in English, or begin with it: then everything is told twice. */
export function inOneLanguage(named: NamedLine[]): NamedLine[] {
  const change = findChange(named)
  const [above, below] = [named.slice(0, change), named.slice(change)]
  if (isTwice(above, below)) return above
  return isTwice(below, above) ? below : named
}
