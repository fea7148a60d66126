import { findDate, findPeriod, isOnlyDate } from '@/platform/server/resumes/period'

/** A Chinese character or a word in other letters. */
export interface Word {
  text: string
  start: number
  end: number
  /** What stands between it and the one before. */
  gap: string
  /** The word it is a letter of, as a dictionary parts them, and its place in that. */
  within: string
  part: number
}

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' })

export function wordsOf(text: string): Word[] {
  const words: Word[] = []
  let last = 0
  for (const { segment, index, isWordLike } of segmenter.segment(text)) {
    if (!isWordLike) continue
    const parts = segment.matchAll(/\p{Script=Han}|[^·•:，；：\p{Script=Han}]+/gu)
    for (const [part, { 0: letters, index: within }] of Array.from(parts).entries()) {
      const start = index + within
      const end = start + letters.length
      words.push({ text: letters, start, end, gap: text.slice(last, start), within: segment, part })
      last = end
    }
  }
  return words
}

/** A table's cell that tells a whole sentence names nothing, unless only dates stand before it. */
function isTold(cell: string, at: number, cells: string[]): boolean {
  const isSentence =
    cell.length > (/\p{Script=Han}/u.test(cell) ? 24 : 60) && /[，。；,]/.test(cell)
  return isSentence && !findPeriod(cell) && cells.slice(0, at).some((one) => !isOnlyDate(one))
}

export const toldCells = (line: string) => line.split('\t').filter(isTold)
export const withoutTold = (line: string) =>
  line
    .split('\t')
    .filter((...cell) => !isTold(...cell))
    .join('\t')

/** How surely a line tells when something was: a date by itself, or one with its month. */
const datesWell = (line: string): number =>
  line.split(/[\t|｜，,]/).some(isOnlyDate)
    ? 2
    : Number(findDate(line)?.date.includes('-') ?? false)

interface DatedHead {
  head: string
  start: string
  end: string
}

/** When something was, and the lines of its head without that. */
export function partDates(lines: string[]): DatedHead {
  const periods = lines.map(findPeriod)
  const period = periods.find(Boolean)
  if (period) {
    const head = lines.map((line, at) => periods[at]?.rest ?? line).join('\n')
    return { head, start: period.start, end: period.end }
  }
  // A name may hold a year, too.
  const [dated] = lines
    .map((line, at) => ({ line, at }))
    .filter(({ line }) => findDate(line))
    .toSorted((one, other) => datesWell(other.line) - datesWell(one.line))
  const found = dated && findDate(dated.line)
  const head = lines.map((line, at) => (at === dated?.at ? found!.rest : line)).join('\n')
  return { head, start: found?.date ?? '', end: '' }
}

const GAPS: [RegExp, string][] = [
  [/^$/, 'none'],
  [/\n/, 'line'],
  [/[\t|｜]/, 'cell'],
  [/[（(【[]/, 'open'],
  [/[)）】\]]/, 'close'],
  [/[，,；;]/, 'comma'],
  [/[:：]/, 'colon'],
  [/\s[-–—·•/]\s/, 'wide-mark'],
  [/[-–—·•/]/, 'mark'],
  [/、/, 'list'],
  [/^\s\s+$/, 'blanks'],
  [/^\s$/, 'blank'],
]

export const gapKind = (gap: string): string =>
  GAPS.find(([pattern]) => pattern.test(gap))?.[1] ?? 'other'

/** What may part the cells of a head. */
export const partsCells = (gap: string) =>
  /^(line|cell|open|close|comma|wide-mark|blanks)$/.test(gapKind(gap))

/** What parts phrases for good: the next cell, or the next line. */
export const isWall = (gap: string) => /[\n\t|｜]/.test(gap)

/** Whether a word follows the one before closely, behind a blank, behind a mark or in a cell of its own. */
export const jointOf = ({ gap }: Word): number =>
  isWall(gap) ? 3 : gap.trim() !== '' ? 2 : gap === '' ? 0 : 1
