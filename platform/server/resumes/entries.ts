import { findPeriod, type Period } from './period'
import type { TextLine } from './text-line'

/** One school, job or project: what its head names, and the lines below. */
export interface Entry extends Omit<Period, 'rest'> {
  fields: string[]
  lines: TextLine[]
}

const isHeadLine = ({ text, isItem }: TextLine) =>
  !isItem && text.length <= 60 && !/[。；;！]|[:：].{8}/.test(text)

export const fieldsOf = (text: string) =>
  text
    .split(/[\t|｜]|\s[-–—·•]\s|\s{2,}/)
    .map((field) => field.trim())
    .filter(Boolean)

/** Chinese titles of one line are often parted by single blanks: "江州大学 软件工程 本科". */
const wordsOf = (text: string) =>
  /\p{Script=Han}/u.test(text)
    ? fieldsOf(text).flatMap((field) => field.split(' '))
    : fieldsOf(text)

/** How many of the lines right above a period are titles, such as company and post each on its own. */
function countTitles(lines: TextLine[], at: number, from: number): number {
  let first = at
  while (first > from && isHeadLine(lines[first - 1]!)) first--
  return at - first
}

/**
 * Entries begin where a period stands. Their head is that line; when it names less than two things,
 * the short lines below it belong to it, too. Where the first entry has titles above its period, so
 * have the others.
 */
export function partEntries(lines: TextLine[]): Entry[] {
  const found = lines.flatMap((line, at) => {
    const period = line.isItem ? null : findPeriod(line.text)
    return period ? [{ at, period, named: wordsOf(period.rest) }] : []
  })
  const first = found[0]?.at ?? 0
  const mostTitles = Math.min(countTitles(lines, first, 0), 4)
  const heads = found.map((one, index) => {
    const from = index === 0 ? 0 : found[index - 1]!.at + 1
    return { ...one, from: one.at - Math.min(countTitles(lines, one.at, from), mostTitles) }
  })
  return heads.map(({ at, from, period, named }, index) => {
    const end = heads[index + 1]?.from ?? lines.length
    const fields = [...lines.slice(from, at).flatMap(({ text }) => wordsOf(text)), ...named]
    let below = at + 1
    while (fields.length < 2 && below < end && isHeadLine(lines[below]!)) {
      fields.push(...wordsOf(lines[below]!.text))
      below++
    }
    return { start: period.start, end: period.end, fields, lines: lines.slice(below, end) }
  })
}

/** Lines that the page's edge has broken are one again. */
export function joinLines(lines: TextLine[]): string {
  let text = ''
  for (const [at, line] of lines.entries()) {
    const before = lines[at - 1]
    const goesOn = before?.isFull && !line.isItem && !/[。；;.!！:：]$/.test(before.text)
    const areWords = /[\w,.]$/.test(text) && /^\w/.test(line.text)
    const gap = goesOn ? (areWords ? ' ' : '') : '\n'
    text += (before ? gap : '') + line.text.replaceAll('\t', ' ')
  }
  return text
}
