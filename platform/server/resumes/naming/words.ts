import { findPeriod } from '@/platform/server/resumes/period'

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
    const parts = segment.matchAll(/\p{Script=Han}|[^·•:\p{Script=Han}]+/gu)
    for (const [part, { 0: letters, index: within }] of Array.from(parts).entries()) {
      const start = index + within
      const end = start + letters.length
      words.push({ text: letters, start, end, gap: text.slice(last, start), within: segment, part })
      last = end
    }
  }
  return words
}

/** The lines of a head without their period, which is read by itself. */
export const withoutPeriod = (text: string) =>
  text
    .split('\n')
    .map((line) => findPeriod(line)?.rest ?? line)
    .join('\n')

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
