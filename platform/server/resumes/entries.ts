import { partEntries } from './entry-parts'
import type { NamedLine } from './naming/name-lines'
import { type Fact, factsOf, stretch, type TextKind } from './naming/name-phrases'
import { partDates } from './naming/words'
import { joinLines, type TextLine, textLine } from './text-line'
import { isOrganisation } from './titles'

/** One school, job or project: what its head says beside when it was, and the lines below. */
export interface Entry {
  /** Of the section. */
  heading: string
  head: string
  start: string
  end: string
  lines: TextLine[]
}

export const entriesOf = (named: NamedLine[]): Entry[] =>
  partEntries(named).map(({ heading, heads, lines }) => {
    const { head, start, end } = partDates(heads)
    // A single date tells when a school was over, and when all else began.
    const isOver = !end && named[0]?.section === 'edu'
    return { heading, head, start: isOver ? '' : start, end: isOver ? start : end, lines }
  })

/** What is named in the head of an entry, by the names of its phrases. */
export type Titles = Record<string, string[] | undefined>

export function titlesOf(facts: Fact[]): Titles {
  const titles: Titles = {}
  for (const { name, text } of facts) (titles[name] ??= []).push(text)
  return titles
}

/** "导演 / 分镜" names one thing in two words. */
function joinFacts(text: string, facts: Fact[]): Fact[] {
  const joined: Fact[] = []
  for (const fact of facts) {
    const last = joined.at(-1)
    const isOne =
      last?.name === fact.name && /^(?:\s*[/、&＋+]\s*)?$/.test(text.slice(last.end, fact.start))
    if (isOne) {
      const { start } = last
      joined[joined.length - 1] = { ...last, text: stretch(text, start, fact.end), end: fact.end }
    } else joined.push(fact)
  }
  return joined
}

/** Nobody has two employers at once: "Brand Designer" above "Bluewhale Asia" is a post. */
function withOneEmployer(text: string, facts: Fact[]): Fact[] {
  const at = facts.findIndex(({ name, line, end, text: own }, index) => {
    const next = facts[index + 1]
    const isBroken = next?.name === 'post' && text.slice(end, next.start) === ' '
    const hasOther = facts.some((one) => one.name === 'org' && one.line !== line)
    return name === 'org' && isBroken && hasOther && !isOrganisation(own)
  })
  const [org, post] = at < 0 ? [] : facts.slice(at)
  if (!org || !post) return facts
  const whole = { ...post, text: stretch(text, org.start, post.end), start: org.start }
  return facts.toSpliced(at, 2, whole)
}

/** The titles of each head; `lost` are lines that name nothing, and tell something all the same. */
export const readHeads = (kind: TextKind, heads: string[]): Titles[] =>
  factsOf(kind, heads).map((facts, at) => {
    const isNamed = (line: number) => facts.some((one) => one.line === line)
    const lines = heads[at]!.split('\n')
    const lost = lines.filter((text, line) => text.trim().length > 4 && !isNamed(line))
    return { ...titlesOf(joinFacts(heads[at]!, withOneEmployer(heads[at]!, facts))), lost }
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
