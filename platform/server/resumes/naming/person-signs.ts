import type { NamedLine } from './name-lines'
import type { Told } from './phrase-signs'

/** What a line about a person is as a whole tells about its words, too. */
export function signsOfPerson(lines: Pick<NamedLine, 'line' | 'section' | 'role'>[]): Told {
  const sizes = lines.map(({ line }) => line.size).toSorted((a, b) => a - b)
  const usual = sizes[Math.floor(sizes.length / 2)] ?? 0
  const largest = sizes.at(-1) ?? 0
  let under = ''
  const signs = lines.map(({ line, section, role }, at) => {
    const state = `${section}.${role}`
    if (role === 'H') under = state
    const isLargest = line.size === largest && largest > usual * 1.1
    const place = [`s${state}`, `sunder-${under}`, `sline${Math.min(at, 3)}`]
    return isLargest ? [...place, 'slargest'] : place
  })
  return (line) => signs[line] ?? []
}
