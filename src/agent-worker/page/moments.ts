import { wantsPart } from '@/web/model/agents/model-texts'
import { monthsIn, quarterIn } from './date-words'

/** A day, a month, a quarter, a year or a time of day, as far as a text tells it. */
export interface Moment {
  year?: number
  quarter?: number
  month?: number
  day?: number
  hour?: number
  minute?: number
}

const DAY = /(\d{4})\s*[-/.年]\s*(\d{1,2})(?!\d)(?:\s*[-/.月]\s*(\d{1,2})(?!\d))?/
const YEARLESS = /(\d{1,2})月(\d{1,2})[日号]/
/** "14:30", "下午2点半", "9时" */
const TIME = /([上下中]午|晚上)?\s*(\d{1,2})(?:[:：时点](\d{1,2})|[时点](半?))\s*([ap]m)?/i
const BETWEEN =
  /\s*(?:~|～|至|到|—+|–|\sto\s|\s-\s|-(?=\d{4}(?:\d\d){0,2}(?!\d))|(?<=[:：]\d\d)-(?=\d{1,2}[:：]))\s*/

const UNTIL_NOW = /^(至今|今|现在|长期(有效)?|永久(有效)?|present|now)$/i
/** "2026.07-至今", "2020.01.01-长期" */
const GOES_ON = /^(.*\d)\D*?(至今|现在|长期(?:有效)?|永久(?:有效)?|present|now)\s*$/i

/** "202607", "20260715" */
const DIGITS_ALONE = /^\s*((?:19|20)\d{2})(0[1-9]|1[0-2])([0-2]\d|3[01])?\s*$/

/** What may stand around the numbers of a time without saying more than that. */
const OF_TIME =
  /[（(][^）)]*[）)]|(?<=点)半|第?[一二三四]季度?|Q(?=[1-4])|[\d\s\-/.:：,，~～—–年月日号时点分秒至到今前后起]|现在|长期|永久|有效|左右|(周|星期).|上午|下午|[ap]m|present|now|to/gi

/** 2020.09-2023.06 南昌二中 begins with a time, and is none. */
export const saysOnlyTime = (text: string): boolean => text.replace(OF_TIME, '') === ''

function timeIn(text: string): Pick<Moment, 'hour' | 'minute'> | undefined {
  const [said, half = '', hour, minute, isHalf, latin = ''] = TIME.exec(text) ?? []
  if (!said) return undefined
  const isLate = /[下晚]|pm/i.test(half + latin) && Number(hour) < 12
  return { hour: Number(hour) + (isLate ? 12 : 0), minute: isHalf ? 30 : Number(minute ?? 0) }
}

export function readMoment(text: string): Moment | undefined {
  const day = DAY.exec(text) ?? DIGITS_ALONE.exec(text)
  const time = timeIn(text)
  const quarter = quarterIn(text)
  const year = (quarter ? /^\s*(\d{4})/ : /^\s*((?:19|20)\d{2})\s*年?\s*$/).exec(text)
  const yearless = day ? null : YEARLESS.exec(text)
  if (!day && !yearless && !time && !year) return undefined
  const number = (part: string | undefined) => (part ? Number(part) : undefined)
  const found = {
    year: number(day?.[1] ?? year?.[1]),
    quarter: year ? quarter : undefined,
    month: number(day?.[2] ?? yearless?.[1]),
    day: number(day?.[3] ?? yearless?.[2]),
    ...time,
  }
  return Object.fromEntries(Object.entries(found).filter(([, part]) => part !== undefined))
}

/** The start and the end of a time, when the text names both. */
export function splitRange(text: string): [string, string] | undefined {
  const [, since, now] = GOES_ON.exec(text) ?? []
  if (since && now && readMoment(since)) return [since, now]
  const parts = text.trim().split(BETWEEN)
  const [start, end, ...more] = parts
  if (!start || !end || more.length > 0 || !readMoment(start)) return undefined
  return readMoment(end) || UNTIL_NOW.test(end) ? [start, end] : undefined
}

/** "yyyy-MM-dd" */
export const IS_PATTERN = /y{2,4}.?m/i

/** Whether a field says how it wants a start and an end to be written. */
export const tellsHow = (example: string) =>
  IS_PATTERN.test(example) ||
  /\d{6}\s?[-~至]\s?\d{6}/.test(example) ||
  splitRange(example) !== undefined

/** What no other way into a field would change. */
export class Refusal extends Error {}

/** A part of a date that a site asks for, and nobody has told: it isn't to be guessed. */
export class UntoldPart extends Refusal {
  constructor(
    readonly part: string,
    of = '日期',
  ) {
    super(`${wantsPart(part)}，而给出的${of}没有写明。档案里也没有时先问用户，不要自己补一个`)
  }
}

const OF_END = '结束时间'

/** Of a start and an end, it is the end that doesn't tell it. */
export function blameEnd(error: unknown): never {
  throw error instanceof UntoldPart ? new UntoldPart(error.part, OF_END) : error
}

/** "日/月/年" is one, too. */
const patternIn = (example: string) => {
  const isHan = /[年月日]\s?[-/.]\s?[年月日]/.test(example)
  const said = isHan
    ? example.replace('年', 'yyyy').replace('月', 'mm').replace('日', 'dd')
    : example
  return PATTERN.exec(said)?.[0]
}

/** For a part that stands in what a field asks for: "yyyy-MM-dd", "2004-09-18". */
const isAsked = (part: 'month' | 'day', example: string) => {
  const pattern = patternIn(example)
  if (pattern) return (part === 'day' ? /d/i : /m/i).test(pattern)
  return readMoment(example)?.[part] !== undefined
}

export function assertTold({ year, month, day }: Moment, example: string, of?: string): void {
  if (year === undefined) return
  if (month === undefined && isAsked('month', example)) throw new UntoldPart('月', of)
  if (day === undefined && isAsked('day', example)) throw new UntoldPart('日', of)
}

const DAY_MS = 86_400_000
const two = (number: number | undefined) => String(number ?? 1).padStart(2, '0')

const examples: Record<string, string> = {
  date: 'yyyy-mm-dd',
  'datetime-local': 'yyyy-mm-dd',
  week: 'yyyy-mm-dd',
  month: 'yyyy-mm',
}

/** Weeks begin on Monday; the first one holds the fourth of January. */
function weekOf({ year = 0, month = 1, day = 1 }: Moment): string {
  const thursday = new Date(Date.UTC(year, month - 1, day))
  thursday.setUTCDate(thursday.getUTCDate() + 4 - (thursday.getUTCDay() || 7))
  const before = thursday.getTime() - Date.UTC(thursday.getUTCFullYear(), 0)
  return `${thursday.getUTCFullYear()}-W${two(Math.floor(before / (7 * DAY_MS)) + 1)}`
}

/** As a field of the browser's own wants it. */
export function nativeValue(type: string, moment: Moment, of?: string): string {
  assertTold(moment, examples[type] ?? '', of)
  const { year, month, day, hour, minute } = moment
  if (type === 'week') return weekOf(moment)
  if (type === 'datetime-local' && hour === undefined) throw new UntoldPart('几点', of)
  const date = `${year}-${two(month)}-${two(day)}`
  const time = `${two(hour ?? 0)}:${two(minute ?? 0)}`
  if (type === 'month') return `${year}-${two(month)}`
  if (type === 'time') return time
  return type === 'datetime-local' ? `${date}T${time}` : date
}

/** What one of several fields for the same moment takes. */
export function partOf(moment: Moment, unit: string): string | undefined {
  const units = { 年: 'year', 月: 'month', 日: 'day', 时: 'hour', 分: 'minute' } as const
  const part = Object.hasOwn(units, unit) ? moment[units[unit as keyof typeof units]] : undefined
  return part?.toString()
}

/** What one part of a field for a time takes; some read 02 as 0 and 2. */
export function segmentText(moment: Moment, unit: string, isHalved: boolean): string | undefined {
  const { hour = 0 } = moment
  if (unit === 'half') return hour < 12 ? 'a' : 'p'
  if (unit === 'hour' && isHalved) return `${hour % 12 || 12}`
  const number = Object.hasOwn(moment, unit) ? moment[unit as keyof Moment] : undefined
  return number?.toString()
}

/** "yyyy-MM-dd HH:mm", "mm/dd/yyyy", "YYYY年MM月", "YYYYMM" */
const PATTERN =
  /(?<![a-z])(y{4}|m{1,2}|d{1,2})([-/.年月]?\s?(y{4}|m{1,2}|d{1,2})){1,2}[月日]?(?![a-z])/i
/** "如：200209" */
const RUN_TOGETHER = /(?<!\d)(19|20)\d{2}(0\d|1[0-2])([0-3]\d)?(?!\d)/

/** In the order and with the marks that the field shows as its example. */
export function typedAs(moment: Moment, example: string): string {
  const { year, quarter, month, day, hour, minute } = moment
  if (quarter) return `${year}-Q${quarter}`
  const pattern = patternIn(example)
  const [said = '-'] = /(?<=yyyy|\d{4})[-/.年]/i.exec(example) ?? []
  const mark = RUN_TOGETHER.test(example) ? '' : said
  const shown = readMoment(RUN_TOGETHER.exec(example)?.[0] ?? example)
  const isMonth = shown?.month !== undefined && shown.day === undefined
  const parts = [year, month && two(month), !isMonth && day && two(day)].filter(Boolean)
  const byLetter: { [letter: string]: string } = { y: `${year}`, m: two(month), d: two(day) }
  const date =
    pattern && year
      ? pattern.replace(/y+|m+|d+/gi, ([letter = '']) => byLetter[letter.toLowerCase()] ?? '')
      : mark === '年'
        ? [year && `${year}年`, month && `${two(month)}月`, day && `${two(day)}日`].join('')
        : parts.join(mark)
  const seconds = /:(\d\d|mm):(\d\d|ss)/i.test(example) ? ':00' : ''
  const time = hour === undefined ? '' : `${two(hour)}:${two(minute ?? 0)}${seconds}`
  return [date, time].filter(Boolean).join(' ')
}

/** As a field takes it that has room for so many letters: "20040918", "2004-09". */
export function typedWithin(moment: Moment, example: string, room: number | null): string {
  const { year, month, day } = moment
  const ways = [moment, { year, month, day }, { year, month }, { year }].flatMap((one) => {
    const text = typedAs(one, example)
    return [text, text.replace(/\D/g, '')]
  })
  return ways.find((text) => text.length <= (room ?? Infinity)) ?? ways[0]!
}

/** What stands between a start and an end where a field shows both. */
export const markBetween = (example: string) =>
  / ?[~～–—至到] ?| - |(?<=\d)-(?=\d{4}(?:\d\d){0,2}(?!\d))/.exec(example)?.[0] ?? ' - '

/** "2026年7月至今" where 2020.09-2024.06 is asked for. */
export function rewrite(text: string, example: string): string {
  const range = tellsHow(example) ? splitRange(text) : undefined
  const write = (one: string) => {
    const moment = readMoment(one)
    return moment ? typedAs(moment, example) : one
  }
  if (range) return range.map(write).join(markBetween(example))
  return RUN_TOGETHER.test(example) && saysOnlyTime(text) ? write(text) : text
}

const HALF = /([ap])\.?m\b|(上|下)午/i

/** Each number stands for one part only; after a year they stand in their order. */
function holds(shown: number[], wanted: number[]): boolean {
  const left = [...shown]
  const isInOrder = shown[0]! > 999
  return wanted.every((part) => {
    const at = left.indexOf(part)
    if (at >= 0) left.splice(isInOrder ? 0 : at, isInOrder ? at + 1 : 1)
    return at >= 0
  })
}

export const quarterOf = ({ quarter, month }: Moment) => quarter ?? (month && Math.ceil(month / 3))

/** Whether a text that a field shows tells the same, however it is written. */
export function tellsSame(shown: string, moment: Moment): boolean {
  const { year, month, day, hour, minute } = moment
  const quarter = quarterIn(shown)
  if (quarter) return shown.includes(`${year}`) && quarter === quarterOf(moment)
  if (/^\d{8}$/.test(shown)) return shown === `${year}${two(month)}${two(day)}`
  if (/^(19|20)\d{4}$/.test(shown)) return shown === `${year}${two(month)}`
  const [half, latin, han] = hour === undefined ? [] : (HALF.exec(shown) ?? [])
  if (half && /p|下/i.test(latin ?? han ?? '') !== hour! >= 12) return false
  const numbers = (shown.match(/\d+/g) ?? []).map(Number)
  const wanted = [year, month, day, half ? hour! % 12 || 12 : hour, minute]
  const parts = wanted.filter((part) => part !== undefined)
  // A field for a year or a month keeps no more of a day.
  const isCoarse = hour === undefined && numbers.length > 0 && numbers.length < parts.length
  if (isCoarse && numbers[0] === year) return numbers.every((one, at) => one === parts[at])
  // Appointments leave out the year.
  const isYearless = parts.length > 2 && year !== undefined && !numbers.some((one) => one > 99)
  const least = isYearless ? parts.slice(1) : parts
  return least.length > 0 && holds(numbers, least)
}

/** Two fields tell their times one after the other, with nothing but a blank between them. */
function halvesOf(text: string): [string, string] {
  const words = text.trim().split(/\s+/)
  if (words.length === 1) return [text, '']
  const half = words.length / 2
  return words.length % 2 > 0
    ? [text, text]
    : [words.slice(0, half).join(' '), words.slice(half).join(' ')]
}

/** The same for a start and an end. */
export function tellsRange(shown: string, start: Moment, end: Moment): boolean {
  const [first, last] = splitRange(shown) ?? halvesOf(shown)
  return tellsSame(first, start) && tellsSame(last, end)
}

/** The one option that tells the same month, or the part of a year that it lies in. */
export function findTime(offered: string[], wanted: string): string | undefined {
  const { year, ...rest } = readMoment(wanted) ?? {}
  const [from, to] = monthsIn(wanted) ?? [rest.month, rest.month]
  if (from === undefined || to === undefined) return undefined
  const isIt = (one: string) => {
    const months = monthsIn(one)
    if (!months) return readMoment(one)?.month !== undefined && tellsSame(one, { year, ...rest })
    const [own = year] = (/(?<!\d)(19|20)\d\d(?!\d)/.exec(one) ?? []).map(Number)
    return own === year && months[0] <= from && to <= months[1]
  }
  const [only, ...others] = [...new Set(offered)].filter(isIt)
  return others.length === 0 ? only : undefined
}
