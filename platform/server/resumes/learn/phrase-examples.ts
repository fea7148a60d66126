import { MERITS, signOfMerits } from '@/platform/server/resumes/naming/merit-signs'
import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import type { TextKind } from '@/platform/server/resumes/naming/name-phrases'
import { signsOfPerson } from '@/platform/server/resumes/naming/person-signs'
import {
  type PartedText,
  phrasesOf,
  type Told,
} from '@/platform/server/resumes/naming/phrase-signs'
import { isWall, partDates, withoutTold, type Word } from '@/platform/server/resumes/naming/words'
import { withoutHeading } from '@/platform/server/resumes/sections'
import { joinLines } from '@/platform/server/resumes/text-line'
import type { Cell, MadeLine } from './made-line'

export interface PhraseExample extends PartedText {
  /** What each phrase names, by its place among `phrases`; those that are none are missing. */
  truth: Map<number, string>
}

/** Tells of each letter which cell it comes from. Blanks may have changed on the way. */
function ownersOf(text: string, cells: Cell[]): Map<number, Cell> {
  const places = Array.from({ length: text.length }, (_, at) => at).filter((at) =>
    /\S/.test(text[at]!),
  )
  const dense = text.replace(/\s/g, '')
  const owners = new Map<number, Cell>()
  let from = 0
  for (const cell of cells) {
    const part = cell.text.replace(/\s/g, '')
    const start = part ? dense.indexOf(part, from) : -1
    if (start < 0) continue
    from = start + part.length
    for (let letter = start; letter < from; letter++) owners.set(places[letter]!, cell)
  }
  return owners
}

/** A phrase is over where another cell begins, and at marks where nothing is named. */
function endsPhrase(owners: Map<number, Cell>, word: Word, next: Word | undefined): boolean {
  if (!next) return true
  const own = owners.get(word.start)
  if (owners.get(next.start) !== own || isWall(next.gap)) return true
  return own === undefined && next.gap.trim() !== ''
}

function exampleOf(parted: PartedText, cells: Cell[]): PhraseExample[] {
  const { text, words, phrases } = parted
  const owners = ownersOf(text, cells)
  const places = new Map(phrases.map(({ from, to }, at) => [`${from} ${to}`, at]))
  const truth = new Map<number, string>()
  let from = 0
  for (const [at, word] of words.entries()) {
    if (!endsPhrase(owners, word, words[at + 1])) continue
    const place = places.get(`${from} ${at + 1}`)
    // What the reader could never find teaches nothing.
    if (place === undefined) return []
    truth.set(place, owners.get(words[from]!.start)?.name ?? 'o')
    from = at + 1
  }
  return words.length > 0 ? [{ ...parted, truth }] : []
}

const textOf = ({ line, role }: MadeLine) => (role === 'x' ? withoutHeading(line) : line)
const cellsOf = (lines: MadeLine[]) => lines.flatMap(({ cells }) => cells)

/** The heads of a section's entries, which are read together. */
function headsIn(made: MadeLine[], section: string): PhraseExample[] {
  const entries = new Map<number, MadeLine[]>()
  for (const one of made) {
    if (one.section !== section || !/[bhx]/.test(one.role)) continue
    entries.set(one.entry, [...(entries.get(one.entry) ?? []), one])
  }
  const heads = [...entries.values()]
  const texts = heads.map(
    (lines) => partDates(lines.map((one) => withoutTold(textOf(one).text))).head,
  )
  return phrasesOf(texts).flatMap((parted, at) => exampleOf(parted, cellsOf(heads[at]!)))
}

function listIn(made: MadeLine[], section: string, told?: Told): PhraseExample[] {
  const lines = made.filter((one) => one.section === section && !/[Hn]/.test(one.role))
  if (lines.length === 0) return []
  return phrasesOf([joinLines(lines.map(textOf), '\t')], told).flatMap((parted) =>
    exampleOf(parted, cellsOf(lines)),
  )
}

/** The reader takes a wish for a word about the person now and then, and the other way round. */
const otherOf = ({ section }: MadeLine): Topic => (section === 'person' ? 'wish' : 'person')

function personIn(made: MadeLine[]): PhraseExample[] {
  const lines = made
    .filter(({ section }) => section === 'person' || section === 'wish')
    .map((one, at) => (at % 6 === 5 ? { ...one, section: otherOf(one) } : one))
  const text = lines.map(({ line }) => line.text).join('\n')
  return phrasesOf([text], signsOfPerson(lines)).flatMap((parted) =>
    exampleOf(parted, cellsOf(lines)),
  )
}

/** The texts of each kind that a résumé holds. */
export const examplesIn: Record<TextKind, (made: MadeLine[]) => PhraseExample[]> = {
  schools: (made) => headsIn(made, 'edu'),
  jobs: (made) => [...headsIn(made, 'work'), ...headsIn(made, 'campus')],
  projects: (made) => headsIn(made, 'project'),
  person: personIn,
  merits: (made) =>
    MERITS.flatMap((section) => listIn(made, section, () => [signOfMerits(section)])),
  papers: (made) => listIn(made, 'paper'),
}
