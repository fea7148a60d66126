import { plain } from './places'

const HAN = '〇一二三四五六七八九十'
const LATIN = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']

function hanNumber(text: string): number {
  if (text.length === 1) return HAN.indexOf(text)
  return text.startsWith('十') ? 10 + HAN.indexOf(text[1]!) : NaN
}

/** The month that a text names; a bare number may be anything. */
export function monthIn(text: string): number | undefined {
  const [, digits] = /(\d{1,2})\s*月/.exec(text) ?? []
  if (digits) return Number(digits)
  // Days of the week are told by one letter, too, but end before 十.
  const [, han] = /(^十[一二]?$|[一二三四五六七八九十]{1,2}(?=\s*月))/.exec(text) ?? []
  if (han) return hanNumber(han)
  const latin = LATIN.findIndex((name) => new RegExp(`\\b${name}`, 'i').test(text))
  if (latin >= 0) return latin + 1
  const [, after] = /\d{4}\s*[-/.]\s*(\d{1,2})(?!\d)/.exec(text) ?? []
  return after ? Number(after) : undefined
}

export const yearIn = (text: string) => {
  const [year] = /(?<!\d)(1[89]|20|21)\d\d(?!\d)/.exec(text) ?? []
  if (year) return Number(year)
  const [, short] = /(?<!\d)(\d\d)\s*年/.exec(text) ?? []
  return short ? Number(short) + (Number(short) < 50 ? 2000 : 1900) : undefined
}

/** The year, the month or the plain number that a text is about. */
export function numberIn(text: string): number | undefined {
  const [digits] = /^\d{1,2}$/.exec(plain(text)) ?? []
  return yearIn(text) ?? monthIn(text) ?? (digits === undefined ? undefined : Number(digits))
}

export const IS_YEAR = /^\d{4}\s*年?$/
export const IS_MONTH = /^([\d一二三四五六七八九十]{1,2}\s*月|[a-z]{3,9})$/i

const QUARTER = /([一二三四1-4])季度?|(?<![a-z])Q([1-4])(?!\d)/i
const HALF = /([上下])半年/

/** The quarter of a year that a text names: 第三季度, 2027-Q3. */
export function quarterIn(text: string): number | undefined {
  const [, said = '-', latin] = QUARTER.exec(text) ?? []
  return Number(latin ?? said) || '一二三四'.indexOf(said) + 1 || undefined
}

/** The first and the last month of a quarter or a half of a year. */
export function monthsIn(text: string): [number, number] | undefined {
  const quarter = quarterIn(text)
  if (quarter) return [quarter * 3 - 2, quarter * 3]
  const [, half] = HALF.exec(text) ?? []
  return half === undefined ? undefined : half === '上' ? [1, 6] : [7, 12]
}
