import { headingOf } from '@/platform/server/resumes/headings'
import { findDate, findPeriod } from '@/platform/server/resumes/period'
import type { TextLine } from '@/platform/server/resumes/text-line'
import { lookOf, signsOfLikeness, signsOfLooks } from './line-looks'
import { briefSigns, remembered, signsOfWords, step, wordsIn } from './line-words'

/**
 * Whatever may tell what a line is; none of it decides alone. The first letter of a sign names its
 * group, which is left out as a whole now and then while the weights are learned.
 */

/** In a letter what a line looks like: what stands above and below it tells what it is. */
const kindOf = remembered(({ text, isItem }): string => {
  const period = findPeriod(text)
  if (period) return period.rest === '' ? 'P' : isItem ? 'Q' : 'p'
  if (isItem) return text.length > 14 ? 'I' : 'i'
  if (findDate(text) && text.length < 40) return 'd'
  if (/^[^:：\t]{1,12}[:：]/.test(text)) return ':'
  if (/[。；;]$/.test(text) || text.length > 36) return 'S'
  if (text.includes('\t')) return 'c'
  return text.length > 18 ? 's' : text.length > 9 ? 'm' : 'w'
})

/** The kinds of the lines around each one, in the order of the page. */
function signsOfRhythm(lines: TextLine[]): string[][] {
  const kinds = ['^', '^', ...lines.map(kindOf), '$', '$']
  return lines.map((_, at) => {
    const [far, above, own, below, last] = kinds.slice(at, at + 5)
    return [
      `t<${above}${own}`,
      `t>${own}${below}`,
      `t${above}${own}${below}`,
      `t<<${far}${above}${own}`,
      `t>>${own}${below}${last}`,
    ]
  })
}

/** The white above a line and below it. */
const signsOfGaps = (line: TextLine, next: TextLine | undefined): string[] => [
  ...(line.gap === undefined ? [] : [`g${step(line.gap, 1.08, 1.3, 1.7, 2.5)}`]),
  ...(next?.gap === undefined ? [] : [`gnext${step(next.gap, 1.08, 1.3, 1.7)}`]),
]

/** How a line goes on from the one above. */
function signsOfJoint(line: TextLine, before: TextLine | undefined): string[] {
  if (!before) return []
  const isFull = before.room !== undefined && before.room < 1
  return [
    ...(lookOf(before) === lookOf(line) ? ['c<look'] : []),
    ...(before.room === undefined ? ['c<endless'] : []),
    ...(isFull ? ['c<full', line.isItem ? 'c<full-item' : 'c<full-plain'] : []),
    ...(/[，、；:：,]$/.test(before.text) ? ['c<open'] : []),
    ...(/[。.；;]$/.test(before.text) ? ['c<closed'] : []),
  ]
}

/** What the heading above says, whatever a line itself may look like. */
function signsOfHeading({ text }: TextLine): string[] {
  const bare = text.replace(/(?<=\p{Script=Han}) (?=\p{Script=Han})/gu, '')
  const isOfSeveral = /[、/&＋+·与和及]/.test(bare.slice(1, -1))
  return [
    `u-${headingOf(bare) ?? 'unknown'}`,
    ...(isOfSeveral ? ['u-several'] : []),
    ...wordsIn(bare).map((word) => `u${word}`),
  ]
}

function signsOfHeadings(lines: TextLine[], roles: string[]): string[][] {
  let under = ['u-nothing']
  return lines.map((line, at) => {
    if (roles[at] !== 'H') return under
    under = signsOfHeading(line)
    return []
  })
}

/** `roles` are what a first look has found the lines to be. */
export function signsOfLines(lines: TextLine[], roles?: string[]): string[][] {
  const briefs = lines.map(briefSigns)
  const looks = signsOfLooks(lines)
  const rhythm = signsOfRhythm(lines)
  const likeness = roles && signsOfLikeness(lines, roles, lines.map(kindOf))
  const headings = roles && signsOfHeadings(lines, roles)
  return lines.map((line, at) => {
    const next = lines[at + 1]
    return [
      'sany',
      ...signsOfWords(line),
      ...looks[at]!,
      ...signsOfGaps(line, next),
      ...(briefs[at - 1] ?? ['start']).map((sign) => `c<${sign}`),
      ...(briefs[at + 1] ?? ['end']).map((sign) => `c>${sign}`),
      ...(briefs[at + 2] ?? ['end']).map((sign) => `c>>${sign}`),
      ...signsOfJoint(line, lines[at - 1]),
      ...(next && lookOf(next) === lookOf(line) ? ['c>look'] : []),
      ...(line.opensColumn ? ['ccolumn'] : []),
      ...(at < 5 ? [`cat${at}`] : []),
      ...(likeness?.[at] ?? []),
      ...(headings?.[at] ?? []),
      ...rhythm[at]!,
    ]
  })
}
