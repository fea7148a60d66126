import { hasSurname, isName } from '@/platform/server/resumes/names'
import { findDate } from '@/platform/server/resumes/period'
import { isPlace } from '@/platform/server/resumes/places'
import {
  isDepartment,
  isDuty,
  isLevel,
  isOrganisation,
  isPost,
  isSchool,
} from '@/platform/server/resumes/titles'
import { partsCells, type Word, wordsOf } from './words'

interface Cell {
  text: string
  signs: string[]
}

/** What stands at the top of an entry, parted into cells by its marks. */
export interface Head {
  text: string
  words: Word[]
  cells: Cell[]
  /** The cell of each word. */
  cellOf: number[]
}

const kinds: Record<string, (text: string) => boolean> = {
  school: isSchool,
  level: isLevel,
  organisation: isOrganisation,
  post: isPost,
  duty: isDuty,
  department: isDepartment,
  place: isPlace,
  date: (text) => findDate(text)?.rest === '',
  name: (text) => isName(text) && hasSurname(text),
}

/** What a text could be, as lists of words know it. */
export const kindsOf = (text: string): string[] =>
  text.length > 60 ? ['long'] : Object.keys(kinds).filter((kind) => kinds[kind]!(text))

export function partHead(text: string): Head {
  const words = wordsOf(text)
  let cell = -1
  const cellOf = words.map(({ gap }, at) => (at === 0 || partsCells(gap) ? ++cell : cell))
  const cells = Array.from({ length: cell + 1 }, (_, at): Cell => {
    const [first, last] = [words[cellOf.indexOf(at)]!, words[cellOf.lastIndexOf(at)]!]
    const inside = text.slice(first.start, last.end)
    return { text: inside, signs: kindsOf(inside) }
  })
  return { text, words, cells, cellOf }
}

/** People write their entries all alike: what most cells in one place are tells about each of them. */
export function habitsOf(heads: Head[]): (head: Head, cell: number) => string[] {
  const places = new Map<string, { all: number; signs: Map<string, number> }>()
  const keyOf = ({ cells }: Head, cell: number) => `${cells.length} ${cell}`
  for (const head of heads) {
    for (const [at, { signs }] of head.cells.entries()) {
      const place = places.get(keyOf(head, at)) ?? { all: 0, signs: new Map<string, number>() }
      places.set(keyOf(head, at), place)
      place.all++
      for (const sign of signs) place.signs.set(sign, (place.signs.get(sign) ?? 0) + 1)
    }
  }
  return (head, cell) => {
    const { all, signs } = places.get(keyOf(head, cell))!
    if (all < 2) return ['ralone']
    return Array.from(signs, ([sign, times]) => {
      const share = times === all ? 'all' : times > all / 2 ? 'most' : 'some'
      return `r${sign}-${share}`
    })
  }
}
