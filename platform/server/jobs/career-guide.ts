import { jobFunctions } from './job-functions'
import { majorTable } from './major-words'
import { positionTable } from './position-words'

/** What a word weighs that only says where to look. */
export const VAGUE = 0.5

export interface GuideEntry {
  /** The class of majors, empty for positions. */
  group: string
  words: readonly string[]
  positions: ReadonlyMap<string, number>
  skills: readonly string[]
  near: readonly string[]
}

const list = (cell = '') =>
  cell
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean)

/** The positions of all that a cell names: categories, directions or single ones. */
const positionsOf = (cell: string) =>
  list(cell).flatMap((name) => {
    const named = jobFunctions.flatMap(({ category, subcategory, positions }) =>
      name === category || name === subcategory
        ? positions
        : positions.filter((one) => one === name),
    )
    if (named.length === 0) throw new Error(`The career guide names no known position: ${name}`)
    return named
  })

const rowsOf = (table: string) =>
  table
    .trim()
    .split('\n')
    .map((row) => row.split(' | '))

export const positionGuide: readonly GuideEntry[] = rowsOf(positionTable).map(
  ([named = '', words, skills, near = '']) => ({
    group: '',
    words: list(words),
    positions: new Map(
      positionsOf(named.replace('~', '')).map((one) => [one, named.startsWith('~') ? VAGUE : 1]),
    ),
    skills: list(skills),
    near: positionsOf(near),
  }),
)

export const majorGuide: readonly GuideEntry[] = rowsOf(majorTable).map(
  ([group = '', words, leads = '']) => {
    const [firmly = '', perhaps = ''] = leads.split(' ; ')
    const weighed = (cell: string, weight: number) =>
      positionsOf(cell).map((one) => [one, weight] as const)
    return {
      group,
      words: list(words),
      positions: new Map([...weighed(perhaps, 0.55), ...weighed(firmly, 1)]),
      skills: [],
      near: [],
    }
  },
)
