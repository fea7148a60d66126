import type { Control } from './fields'
import { choicesOf, plain } from './places'

/** "178cm", "8000 元/月" */
const COUNT = /^(\d[\d,]*(?:\.\d+)?)\s*(\D{1,6})$/
/** "138 0013 8000" */
const GROUPED = /^\d{3,4}( \d{3,4}){2,}$/
/** The last place of an identity number is a large X. */
const IDENTITY = /^\d{17}x$/
const MULTIPLIES = /^[kw千万百亿%％]/i

/** One and the same measure, written in several ways. */
const SAME_UNITS = [
  ['cm', '厘米', '公分'],
  ['kg', '公斤', '千克'],
  ['个月', '月'],
  ['天', '日'],
  ['元', '块', 'rmb', 'cny', '¥'],
]

const isSameUnit = (one: string, other: string) =>
  other !== '' &&
  (one.startsWith(other) ||
    other.startsWith(one) ||
    SAME_UNITS.some((names) => [one, other].every((unit) => names.includes(unit))))

const SUMS: { [unit: string]: number } = {
  元: 1,
  千元: 1000,
  k: 1000,
  万: 10_000,
  万元: 10_000,
  w: 10_000,
}
const MONEY = /(万元|千元|元|万|[kw])(?:\/[年月]|每[年月])?$/i

/** What one of a unit of money is in 元. */
const worthOf = (unit: string) => SUMS[MONEY.exec(unit)?.[1]?.toLowerCase() ?? '']

/** 20万元 is 200000 where a field asks for 元, and 20 where it asks for 万元. */
function sumIn(count: string, unit: string, units: string[]): string | undefined {
  const own = units.map((one) => worthOf(plain(one))).find((worth) => worth !== undefined)
  const said = worthOf(plain(unit))
  if (own === undefined || said === undefined || own === said) return undefined
  return String((Number(count.replaceAll(',', '')) * said) / own)
}

/** What the page has written beside a field already is not written once more: +86, https://, cm. */
export function leftToWrite(text: string, { before, units }: Control['beside']): string {
  const isPrefix = /[^\p{L}]/u.test(before) && text.startsWith(before)
  const rest = (isPrefix && text.slice(before.length).trim()) || text
  const [, count, unit = ''] = COUNT.exec(rest) ?? []
  if (count && units.some((one) => isSameUnit(plain(unit), plain(one)))) return count
  const sum = count && sumIn(count, unit, units)
  if (sum) return sum
  if (IDENTITY.test(rest)) return rest.toUpperCase()
  return GROUPED.test(rest) ? rest.replaceAll(' ', '') : rest
}

/** "8", "12K" and the like within an answer. */
const AMOUNTS = /\d[\d,.]*\s*(?:万元|千元|[kw](?![a-z])|万|千(?!克))?/gi
const MULTIPLIED = /(?:万元|千元|[kw万千])$/i

/** The numbers of an answer, each by itself; of "8-12K" both are thousands. */
export function partsOfAnswer(text: string): string[] {
  const parts = (text.match(AMOUNTS) ?? []).map((one) => one.replace(/[.,\s]+$/, ''))
  const [unit = ''] = MULTIPLIED.exec(parts.at(-1) ?? '') ?? []
  return parts.map((one) => (MULTIPLIED.test(one) ? one : one + unit))
}

/** "6000-9000元" is 6-9 on a scale of 千元. */
export function amountsOn(text: string, beside: Control['beside']): string {
  const [, unit = ''] = /\d\s*((?:万元|千元|[元kw千万]).*)$/i.exec(text) ?? []
  if (!unit || beside.units.every((one) => worthOf(plain(one)) === undefined)) return text
  const amounts = partsOfAnswer(text).map((one) =>
    leftToWrite(MULTIPLIED.test(one) ? one : one + unit, beside),
  )
  return amounts.join('-')
}

/** The number of "5" and "5天"; of "8k" it would be another one. */
export function countIn(text: string): number {
  const [, count, unit = ''] = COUNT.exec(text) ?? []
  return count === undefined || MULTIPLIES.test(unit) ? Number(text) : Number(count)
}

/** Of several choices some lists only tell the number: 已选2项. */
export function isCountOf(shown: string, value: string): boolean {
  const choices = choicesOf(value)
  const numbers = shown.match(/\d+/g) ?? []
  const isNamed = choices.some((one) => shown.includes(one))
  return choices.length > 1 && !isNamed && numbers.join() === String(choices.length)
}

/** "+86 139-5710-4455" */
const DIALLED = /^(?:\+86[ -]?|\+\d{1,3}[ -])?(\d{3,4}(?:[ -]?\d{3,4}){2,})$/

/** The digits alone of a phone number or a count, for fields that refuse all else. */
export function digitsOf(text: string): string | undefined {
  const [, dialled] = DIALLED.exec(text) ?? []
  const [, count, unit = ''] = COUNT.exec(text) ?? []
  const digits = dialled ?? (MULTIPLIES.test(unit) ? undefined : count)
  return digits?.replace(/[ ,-]/g, '')
}

/** "4.41（5分制）" */
const ASIDE = /\s*[（(][^）)]*[）)]$/

/** Fields for numbers leave out what was typed with one: its unit, or what was added in brackets. */
export const isCount = (now: string, text: string) =>
  now !== '' && Number(now) === countIn(text.replace(ASIDE, ''))

/** 3.85 and 10-15 say something else without their sign; dates and phone numbers don't. */
const SEPARATES = /(?<=(?<!\d)\d{1,3})(\.|[-–—~～])(?=\d{1,3}(?!\d))/g
/** Of C++, C# and an address; +86 may go. */
const MEANS_NOTHING = /[^\p{L}\p{N}+#@&]|\+(?=\d)/gu

const withoutSigns = (text: string) =>
  plain(text)
    .replace(SEPARATES, (sign) => (sign === '.' ? '点' : '至'))
    .replace(MEANS_NOTHING, '')

/** Whether a field shows what was typed, be it written in the site's own way. */
export const isLike = (now: string, text: string) =>
  plain(now) === plain(text) || isCount(now, text) || withoutSigns(now) === withoutSigns(text)
