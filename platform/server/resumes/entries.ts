import { findDate, findPeriod, type Period } from './period'
import { isPlace } from './places'
import { type TextLine, textLine } from './text-line'
import { titlesOf } from './titles'

/** One school, job or project: what its head names, and the lines below. */
export interface Entry extends Omit<Period, 'rest'> {
  fields: string[]
  lines: TextLine[]
}

/** Tells what a title is a title of: a post, an employer, a degree. */
export type IsKnown = (part: string) => boolean

/** What a line of its own says about the entry: "担任角色：后端开发". */
const LABELLED =
  /^(?:担任|所任|所在|工作|实习|项目|主要|就职|任职)?(?:角色|职位|岗位|职务|身份|职责|单位|公司|企业|组织|社团|部门)(?:名称)?[:：]\s*(.{2,30})$/
const isTitle = ({ text, isItem }: TextLine) =>
  !isItem && text.length <= 60 && (LABELLED.test(text) || !/[。；;！]|[:：].{8}/.test(text))

/** Names of fields that say nothing beside what stands in them: "时间：2023.09-2027.06". */
const FIELD_LABEL =
  /^(?:(?:起止|就读|在校|工作|实习|项目)?(?:时间|日期)|(?:毕业|就读|所学|最高)?(?:学校|院校|专业|学历|学位)|(?:项目|公司|单位|学校|活动)(?:名称)?[一二三四五六七八九十\d]*|(?:主要|具体|个人)?(?:工作|实习|项目|活动|责任)?(?:内容|描述|职责))\s*[:：]\s*/

const isLabelled = (text: string) => LABELLED.test(text) || FIELD_LABEL.test(text)

/** Job boards tell of an employer "交通/物流 | 150-500人 | 民营". */
const EMPLOYER_KIND = /[|｜\t]\s*\d+(?:-\d+)?人(?:以上)?\s*(?:[|｜\t]|$)/

/** "单位：新华书店 | 职位：理货员" are two lines, as others write them. */
const partLabelled = (line: TextLine): TextLine[] => {
  const cells = line.text.split('\t')
  return cells.length > 1 && cells.every(isLabelled)
    ? cells.map((text) => ({ ...line, text }))
    : [line]
}

const withoutLabels = (lines: TextLine[]) =>
  lines
    .flatMap(partLabelled)
    .map((line) =>
      LABELLED.test(line.text) ? line : { ...line, text: line.text.replace(FIELD_LABEL, '') },
    )
    .map((line) => (/^\d{1,2}[.、] ?/.test(line.text) ? textLine(line.text, line) : line))
    .filter(({ text }) => text !== '' && !EMPLOYER_KIND.test(text))

/** What may part a title, where it does so in every title of a section. */
const SEPARATORS = [
  /\s*@\s*/,
  /\s*[-–—]{2,}\s*/,
  /\s*\/\s*/,
  /\s*[·•]\s*/,
  /(?<=\p{Script=Han})[-–—](?=\p{Script=Han})/u,
  /\s*[，,]\s*/,
  / /,
]

/** People write their titles all alike: what stands between the parts of each of them parts them. */
function withSharedSeparators(titles: string[]): (text: string) => string {
  const parts = titles.map((title) => title.replace(/\s*\t\s*/g, ''))
  // Where cells stand apart, a comma is one within a sentence.
  const areCells = titles.some((title) => title.includes('\t') || !/\p{Script=Han}/u.test(title))
  const shared = SEPARATORS.filter(
    (one) =>
      parts.length > 1 &&
      !(areCells && one.test('，')) &&
      parts.every(
        (title) =>
          title.split(one).length === 2 &&
          title.split(one).every((part) => part.length > 1 && part.length <= 24),
      ),
  )
  return (text) => shared.reduce((rest, one) => rest.replace(one, '\t'), text)
}

/** "Pearl River Biologics, Guangzhou, China" is no sentence either. */
const isBrief = (text: string) =>
  /\p{Script=Han}/u.test(text)
    ? text.length <= 16 && !/[，、,]/.test(text)
    : text.length <= 60 && /^[A-Z]/.test(text) && !/[.;]$/.test(text)

const countHan = (text: string) => text.match(/\p{Script=Han}/gu)?.length ?? 0

/** How many of the lines right above a period are titles, such as company and post each on its own. */
function countTitles(lines: TextLine[], at: number, from: number): number {
  let first = at
  while (first > from && isTitle(lines[first - 1]!)) first--
  return at - first
}

interface Anchor {
  at: number
  period: Period
}

/** "青岛国际啤酒节⇥2023.08" above its own lines: what took but a few days. */
const findShortOnes = (lines: TextLine[]): Anchor[] =>
  lines.flatMap((line, at) => {
    const next = lines[at + 1]
    const [title = '', date = '', ...more] = line.text.split('\t')
    const found = more.length === 0 && findDate(date)
    const isHead =
      found && found.rest === '' && !findPeriod(date) && isTitle({ ...line, text: title })
    return isHead && next && !findDate(next.text)
      ? [{ at, period: { start: found.date, end: found.date, rest: title } }]
      : []
  })

/** What is left of "清洗2010-2019年职业病报告数据" without its period. */
const IN_SENTENCE = /\p{Script=Han}\t\p{Script=Han}/u

/** Periods inside a sentence tell about something else. */
function findAnchors(lines: TextLine[]): Anchor[] {
  const periods = lines.flatMap((line, at) => {
    const period = findPeriod(line.text)
    const isHead =
      period &&
      (!line.isItem ||
        (!IN_SENTENCE.test(period.rest) && isTitle({ ...line, isItem: false, text: period.rest })))
    return isHead && period.rest.length <= 80 ? [{ at, period }] : []
  })
  if (periods.length > 0)
    return [...periods, ...findShortOnes(lines)].toSorted((a, b) => a.at - b.at)
  return lines.flatMap((line, at) => {
    const found = isTitle(line) ? findDate(line.text) : null
    return found ? [{ at, period: { start: '', end: found.date, rest: found.rest } }] : []
  })
}

/** Titles above their points, where nothing has a date. */
const findHeads = (lines: TextLine[]): Anchor[] =>
  lines.flatMap((line, at) =>
    isTitle(line) && lines[at + 1]?.isItem
      ? [{ at, period: { start: '', end: '', rest: line.text } }]
      : [],
  )

/**
 * Entries begin where a period stands. Their head is that line; when it names less than two things,
 * the short lines below it belong to it, too. Where the first entry has titles above its period, so
 * have the others.
 */
export function partEntries(labelled: TextLine[], isKnown: IsKnown): Entry[] {
  const lines = withoutLabels(labelled)
  const dated = findAnchors(lines)
  const found = dated.length > 0 ? dated : findHeads(lines)
  const first = found[0]?.at ?? 0
  const mostTitles = Math.min(countTitles(lines, first, 0), 4)
  const isAlone = ({ period }: Anchor) => period.rest === ''
  const heads = found.map((one, index) => {
    const from = index === 0 ? 0 : found[index - 1]!.at + 1
    // A long title pushes its period into the next line.
    const isAlike = isAlone(one) === isAlone(found[0]!)
    const most = isAlike ? mostTitles : Number(isAlone(one))
    return { ...one, from: one.at - Math.min(countTitles(lines, one.at, from), most) }
  })
  const partAlike = withSharedSeparators(found.map(({ period }) => period.rest).filter(Boolean))
  const partTitle = (text: string) => titlesOf(partAlike(LABELLED.exec(text)?.[1] ?? text), isKnown)
  return heads.map(({ at, from, period }, index) => {
    const end = heads[index + 1]?.from ?? lines.length
    const above = lines.slice(from, at).flatMap(({ text }) => partTitle(text))
    const fields = [...above, ...partTitle(period.rest)]
    let below = at + 1
    const belongsToHead = (line: TextLine, next: TextLine | undefined) => {
      const named = fields.filter((field) => !isPlace(field)).length
      const isNamed = partTitle(line.text).some(isKnown)
      // A short line between titles and sentences is a title, too.
      const isShort =
        isBrief(line.text) &&
        (next?.isItem === true || (next?.text.length ?? 0) > Math.max(12, line.text.length + 3))
      return (
        isTitle(line) &&
        !LABELLED.test(line.text) &&
        (named === 0 || (named === 1 && (isNamed || isShort)))
      )
    }
    while (below < end && belongsToHead(lines[below]!, lines[below + 1])) {
      fields.push(...partTitle(lines[below]!.text))
      below++
    }
    // Tables put what somebody did into a cell beside the titles.
    const told =
      fields.length > 2
        ? fields.filter(
            (field) =>
              (field.length >= 10 && /[，。；]/.test(field)) ||
              (countHan(field) >= 18 && !isKnown(field)),
          )
        : []
    const rest = [
      ...told.map((text) => ({ text, size: 0, isItem: true })),
      ...lines.slice(below, end),
    ]
    const named = rest.flatMap(({ text }) => LABELLED.exec(text)?.[1] ?? [])
    return {
      start: period.start,
      end: period.end,
      fields: [...fields.filter((field) => !told.includes(field)), ...named],
      lines: rest.filter(({ text }) => !LABELLED.test(text)),
    }
  })
}
