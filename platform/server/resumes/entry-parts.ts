import { lookOf } from './naming/line-looks'
import type { NamedLine } from './naming/name-lines'
import { toldCells, withoutTold } from './naming/words'
import { findDate, findPeriod } from './period'
import { withoutHeading } from './sections'
import { type TextLine, textLine } from './text-line'

/** The lines of one school, job or project. */
export interface EntryLines {
  /** Of the section. */
  heading: string
  heads: string[]
  lines: TextLine[]
}

const hasPeriod = ({ line }: NamedLine) => findPeriod(line.text) !== null

/** "2021.09 - 2025.06" or "时间：2021.09 - 2025.06" */
function isOnlyPeriod({ line: { text } }: NamedLine): boolean {
  const rest = findPeriod(text)?.rest
  return rest === '' || (rest !== undefined && rest.length < 6 && /^[^:：]{2,5}[:：]/.test(text))
}

/** "清洗2010-2019年监测数据" among points tells about something else. */
const isWithinSentence = ({ text, isItem }: TextLine) =>
  isItem && /\p{Script=Han}\t\p{Script=Han}/u.test(findPeriod(text)?.rest ?? '')

/** The names of a table's columns, and what job boards add: "薪资：15k". No other line is lost. */
const isIdle = ({ line, role }: NamedLine) => role === 'n' && /[\t:：|]/.test(line.text)

/** "学习经历⇥起止年月⇥毕业学校": in forms a heading shares the line with the names of columns. */
const namesColumns = (one: NamedLine, next: NamedLine | undefined) =>
  one.role === 'x' &&
  one.line.text.split('\t').length > 3 &&
  !findDate(one.line.text) &&
  next !== undefined &&
  hasPeriod(next)

const isText = ({ line, role }: NamedLine) => role === 't' || role === 'n' || isWithinSentence(line)

const begins = ({ role }: NamedLine) => role === 'b' || role === 'x'

/** Nothing happens at two times, and who tells of several things begins them all alike. */
function nextStart(heads: NamedLine[], periods: number[], at: number): number {
  const [first, own, last] = [heads[0]!, periods[at]!, periods[at - 1]!]
  const fit = (start: number) =>
    (begins(heads[start]!) ? 1.2 : 0) +
    (own - start === periods[0] ? 1.5 : 0) +
    (isOnlyPeriod(heads[start]!) === isOnlyPeriod(first) ? 0.5 : 0) +
    (lookOf(heads[start]!.line) === lookOf(first.line) ? 0.5 : 0)
  const starts = Array.from({ length: own - last }, (_, index) => own - index)
  return starts.reduce((best, start) => (fit(start) > fit(best) ? start : best), own)
}

const isForeign = ({ line }: NamedLine) => !/\p{Script=Han}/u.test(line.text)

/** Some tell everything a second time in English, right below. */
const isTwin = (one: NamedLine, above: NamedLine | undefined) =>
  above !== undefined && isForeign(one) && !isForeign(above)

/** Where entries begin in a row of heads that no text parts. */
function startsIn(heads: NamedLine[]): number[] {
  const periods = heads.flatMap((one, at) => (hasPeriod(one) ? at : []))
  const dated = new Set(periods.slice(1).map((_, at) => nextStart(heads, periods, at + 1)))
  const starts = [0]
  for (const [at, one] of heads.entries()) {
    const above = heads.slice(starts.at(-1), at)
    // Something without a period may stand among others; a period alone is no entry.
    const isAlike = above.some(hasPeriod) || lookOf(one.line) === lookOf(heads[0]!.line)
    const isWhole =
      isAlike && above.some((head) => !isOnlyPeriod(head)) && !above.some(isOnlyPeriod)
    const isUndated = begins(one) && !isOnlyPeriod(one) && isWhole && !isTwin(one, above[0])
    const isBeforeNext = periods.length < 2 || at > periods.at(-1)!
    if (at > 0 && (dated.has(at) || (isUndated && isBeforeNext))) starts.push(at)
  }
  return starts
}

const headOf = ({ line, role }: NamedLine) =>
  withoutTold(role === 'x' ? withoutHeading(line).text : line.text)

/** What the cells of tables tell in whole sentences. */
const toldIn = (heads: NamedLine[]): TextLine[] =>
  heads.flatMap(({ line }) => toldCells(line.text).map((text) => textLine(text)))

/** Parts the lines of a section into those of its entries. */
export function partEntries(named: NamedLine[]): EntryLines[] {
  const rows: { heading: string; heads: NamedLine[]; lines: TextLine[] }[] = []
  let heading = ''
  let isOpen = false
  for (const [at, one] of named.entries()) {
    const { line, role } = one
    const isHeading = role === 'H' || namesColumns(one, named[at + 1])
    if (isHeading) [heading, isOpen] = [line.text, false]
    if (isHeading || isIdle(one)) continue
    const goesOn = isText(one) || (role === 'h' && !hasPeriod(one))
    const isBelowText = !goesOn && rows.at(-1)?.lines.length !== 0
    if (!isOpen || isBelowText) rows.push({ heading, heads: [], lines: [] })
    isOpen = true
    const row = rows.at(-1)!
    if (isText(one)) row.lines.push(line)
    else row.heads.push(one)
  }
  return rows.flatMap((row) => {
    const starts = startsIn(row.heads)
    return starts.map((start, at) => {
      const heads = row.heads.slice(start, starts[at + 1])
      // Text stands below the last of them.
      const below = at === starts.length - 1 ? row.lines : []
      const lines = [...toldIn(heads), ...below]
      return { heading: row.heading, heads: heads.map(headOf), lines }
    })
  })
}
