import type { NamedLine } from './naming/name-lines'
import { type Fact, factsOf, type TextKind } from './naming/name-phrases'
import { withoutPeriod } from './naming/words'
import { findDate, findPeriod } from './period'
import { withoutHeading } from './sections'
import { joinLines, type TextLine, textLine } from './text-line'

/** One school, job or project: what its head says beside when it was, and the lines below. */
export interface Entry {
  /** Of the section. */
  heading: string
  head: string
  start: string
  end: string
  lines: TextLine[]
}

interface OpenEntry {
  heading: string
  heads: string[]
  lines: TextLine[]
}

const hasPeriod = (text: string) => findPeriod(text) !== null

/** "2021.09 - 2025.06" or "时间：2021.09 - 2025.06" */
function isOnlyPeriod(text: string): boolean {
  const rest = findPeriod(text)?.rest
  return rest === '' || (rest !== undefined && rest.length < 6 && /^[^:：]{2,5}[:：]/.test(text))
}

/** A period alone is no entry yet. */
const awaitsTitle = ({ heads, lines }: OpenEntry) =>
  lines.length === 0 && heads.length > 0 && heads.every(isOnlyPeriod)

/** Nothing happens at two times. */
const isOfNext = ({ line, role }: NamedLine, { heads }: OpenEntry) =>
  role === 'h' && hasPeriod(line.text) && heads.some(hasPeriod)

/** Titles right above a period that has a line of its own belong to that. */
function takeTitles({ heads }: OpenEntry, period: string): string[] {
  return findPeriod(period)?.rest === '' ? heads.splice(heads.findIndex(hasPeriod) + 1) : []
}

/** "清洗2010-2019年监测数据" among points tells about something else. */
const isWithinSentence = ({ text, isItem }: TextLine) =>
  isItem && /\p{Script=Han}\t\p{Script=Han}/u.test(findPeriod(text)?.rest ?? '')

/** The names of a table's columns, and what job boards add: "薪资：15k". No other line is lost. */
const isIdle = ({ line, role }: NamedLine) => role === 'n' && /[\t:：|]/.test(line.text)

function partLines(named: NamedLine[]): OpenEntry[] {
  const entries: OpenEntry[] = []
  let heading = ''
  for (const one of named) {
    const { line, role } = one
    if (role === 'H') heading = line.text
    if (role === 'H' || isIdle(one)) continue
    const last = entries.at(-1)
    const isText = role === 't' || role === 'n' || isWithinSentence(line)
    const isNext = last !== undefined && isOfNext(one, last)
    const begins = !isText && (role === 'b' || role === 'x' || isNext)
    if (!last || (begins && !awaitsTitle(last))) {
      const heads = isNext ? takeTitles(last, line.text) : []
      entries.push({ heading, heads, lines: [] })
    }
    const { heads, lines } = entries.at(-1)!
    if (isText) lines.push(line)
    else heads.push(role === 'x' ? withoutHeading(line).text : line.text)
  }
  return entries
}

export const entriesOf = (named: NamedLine[]): Entry[] =>
  partLines(named).map(({ heading, heads, lines }) => {
    const period = heads.map(findPeriod).find(Boolean)
    if (period) {
      const { start, end } = period
      return { heading, head: withoutPeriod(heads.join('\n')), start, end, lines }
    }
    const dates = heads.map(findDate)
    const head = heads.map((text, at) => dates[at]?.rest ?? text).join('\n')
    const date = dates.find(Boolean)?.date ?? ''
    // A single one tells when a school was over, and when all else began.
    const isSchool = named[0]?.section === 'edu'
    return { heading, head, start: isSchool ? '' : date, end: isSchool ? date : '', lines }
  })

/** What is named in the head of an entry, by the names of its phrases. */
export type Titles = Record<string, string[] | undefined>

export function titlesOf(facts: Fact[]): Titles {
  const titles: Titles = {}
  for (const { name, text } of facts) (titles[name] ??= []).push(text)
  return titles
}

/** The titles of each head; `lost` are lines that name nothing, and tell something all the same. */
export const readHeads = (kind: TextKind, heads: string[]): Titles[] =>
  factsOf(kind, heads).map((facts, at) => {
    const isNamed = (line: number) => facts.some((one) => one.line === line)
    const lines = heads[at]!.split('\n')
    const lost = lines.filter((text, line) => text.trim().length > 4 && !isNamed(line))
    return { ...titlesOf(facts), lost }
  })

/** "工作内容：" above or before all points says nothing; several labels part a text. */
const POINTS_LABEL =
  /^(?:(?:主要|具体|个人)?(?:工作|实习|项目|活动|责任)?(?:内容|描述|职责|业绩))\s*[:：]\s*/

/** Job boards put theirs into whatever they print. */
const BOARD_LABEL = /^责任描述\s*[:：]/

/** What an entry tells: first what stood in its head and is no title. */
export function textBelow(titles: string[], lines: TextLine[]): string {
  const all = [...titles.map((text): TextLine => ({ text, size: 0, isItem: true })), ...lines]
  const [first, ...rest] = all
  if (first && rest.length > 0 && /^[^:：]{2,6}[:：]$/.test(first.text)) return joinLines(rest)
  const labels = all.filter(({ text }) => POINTS_LABEL.test(text)).length
  if (labels !== 1 && !all.some(({ text }) => BOARD_LABEL.test(text))) return joinLines(all)
  // Its first point may be numbered: "工作内容：1、负责…".
  return joinLines(all.map((line) => textLine(line.text.replace(POINTS_LABEL, ''), line)))
}

export const withoutBrackets = (text: string) => text.replace(/^[（(](.*)[)）]$/, '$1')
