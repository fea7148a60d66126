import { findLabel } from '@/platform/server/resumes/person'
import { type Head, habitsOf, kindsOf, partHead } from './heads'
import type { Phrase } from './phrase-model'
import { separatorsIn } from './separators'
import { gapKind, isWall, type Word } from './words'

/** In words or Chinese characters. */
const LONGEST = 42

/** From which word to which, without the last. */
type Span = [from: number, to: number]

/** A dictionary's word is one. */
const isWithinWord = ({ gap, part }: Word) => gap === '' && part > 0

/** All phrases that a text could be made of, in the order of their ends. */
function spansOf(words: Word[]): Span[] {
  const spans: Span[] = []
  for (let to = 1; to <= words.length; to++) {
    if (words[to] && isWithinWord(words[to]!)) continue
    for (let from = to - 1; from >= 0 && to - from <= LONGEST; from--) {
      if (from < to - 1 && isWall(words[from + 1]!.gap)) break
      if (!isWithinWord(words[from]!)) spans.push([from, to])
    }
  }
  return spans
}

const lengthOf = (text: string): number => {
  const length = /\p{Script=Han}/u.test(text) ? text.length : Math.ceil(text.length / 2.5)
  return [2, 3, 4, 6, 9, 14, 22].filter((limit) => length >= limit).length
}

const scriptOf = (text: string): string => {
  if (/^\d[\d.,/ -]*$/.test(text)) return 'number'
  if (!/\p{Script=Han}/u.test(text)) return 'latin'
  return /[A-Za-z]/.test(text) ? 'mixed' : 'han'
}

/** What the letters of a phrase tell. */
function signsOfLetters(text: string): string[] {
  const lower = text.toLowerCase()
  return [
    `n${lower.slice(-1)}$`,
    `n${lower.slice(-2)}$`,
    `n${lower.slice(-3)}$`,
    `n^${lower.slice(0, 1)}`,
    `n^${lower.slice(0, 2)}`,
    ...(text.length <= 6 ? [`n=${lower}`] : []),
  ]
}

/** The words of a phrase and beside it, as a dictionary parts them. */
function signsOfWords(words: Word[], [from, to]: Span): string[] {
  const wordAt = (at: number) => words[at]?.within.toLowerCase()
  const inside = new Set(words.slice(from, to).map(({ within }) => within.toLowerCase()))
  return [
    `nw$${wordAt(to - 1)}`,
    `nw^${wordAt(from)}`,
    `np${wordAt(from - 1) ?? '^'}`,
    `nn${wordAt(to) ?? '$'}`,
    ...Array.from(inside)
      .slice(0, 8)
      .map((word) => `nm${word}`),
  ]
}

const LABEL = /(?:^|[\s\t|｜，,；;·•/])([^\s\t|｜，,；;·•/:：]{1,8})(?:\s*[:：]\s*|\t)$/

/** What is asked right before a phrase: "公司：". */
function signsOfLabel(text: string, start: number): string[] {
  const label = LABEL.exec(text.slice(Math.max(0, start - 24), start))?.[1]
  if (!label) return []
  const asked = findLabel(label)
  return [...(asked ? [`ka-${asked}`] : []), `nl${label}`, `nl${label.slice(-2)}`]
}

/** Whether a phrase fills its cell. */
const fillsCell = ({ words, cellOf }: Head, [from, to]: Span) =>
  (from === 0 || cellOf[from - 1] !== cellOf[from]) &&
  (to === words.length || cellOf[to] !== cellOf[to - 1])

/** Where a phrase stands in its head, and between which marks. */
function signsOfPlace({ words, cells, cellOf }: Head, [from, to]: Span): string[] {
  const before = from === 0 ? 'start' : gapKind(words[from]!.gap)
  const after = words[to] ? gapKind(words[to].gap) : 'end'
  const gaps = new Set(words.slice(from + 1, to).map(({ gap }) => gapKind(gap)))
  return [
    `s<${before}`,
    `s>${after}`,
    `s${before}.${after}`,
    `splace${Math.min(cellOf[from]!, 4)}/${Math.min(cells.length, 5)}`,
    `sleft${Math.min(cells.length - 1 - cellOf[to - 1]!, 3)}`,
    ...Array.from(gaps, (gap) => `sin-${gap}`),
  ]
}

/** Tells more about the lines of a text. */
export type Told = (line: number) => string[]

export interface PartedText {
  text: string
  words: Word[]
  phrases: Phrase[]
}

function phrasesIn(head: Head, habits: (cell: number) => string[], told: Told): PartedText {
  const { text, words, cellOf } = head
  const known = new Map<string, string[]>()
  let line = 0
  const lines = words.map(({ gap }) => (line += gap.split('\n').length - 1))
  const isOwn = /\p{Script=Han}/u.test(text)
  const separatorsOf = separatorsIn(words, lines)
  const phrases = spansOf(words).map((span): Phrase => {
    const [from, to] = span
    const start = words[from]!.start
    const inside = text.slice(start, words[to - 1]!.end)
    const kinds = known.get(inside) ?? kindsOf(inside)
    known.set(inside, kinds)
    const isWhole = fillsCell(head, span)
    const length = lengthOf(inside)
    const signs = [
      'sany',
      ...signsOfPlace(head, span),
      ...separatorsOf(span),
      `s${isWhole ? 'whole' : 'part'}`,
      `s#${length}`,
      ...(isWhole ? [`s#${length}whole`] : []),
      `s${scriptOf(inside)}`,
      `s${scriptOf(inside)}${isOwn ? '' : '-all'}`,
      `sline${Math.min(lines[from]!, 3)}`,
      ...(kinds.length > 0 ? kinds : ['none']).flatMap((kind) =>
        isWhole ? [`k${kind}`, `k${kind}!`] : [`k${kind}`],
      ),
      ...signsOfLabel(text, start),
      ...habits(cellOf[from]!).map((sign) => (isWhole ? `${sign}!` : sign)),
      ...signsOfLetters(inside),
      ...signsOfWords(words, span),
      ...told(lines[from]!),
    ]
    return { from, to, signs }
  })
  return { text, words, phrases }
}

/** Every phrase that texts of one kind, such as the heads of all jobs, could be made of. */
export function phrasesOf(texts: string[], told: Told = () => []): PartedText[] {
  const heads = texts.map(partHead)
  const habits = habitsOf(heads)
  return heads.map((head) => phrasesIn(head, (cell) => habits(head, cell), told))
}
