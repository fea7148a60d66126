import type { ResumeDateFormat, ResumeDates } from './dates'
import { type MonthName, monthKey, monthNameTable } from './month-names'
import { presentLabel, presentWords } from './present-words'

type DateStyle = 'year' | 'iso' | 'day' | 'numeric' | 'short' | 'long' | 'name' | 'season'

interface DateEndpoint {
  year: number
  month: number | null
}

type ReadDate = DateEndpoint & { style: DateStyle }

interface ParsedPeriod {
  start: ReadDate | null
  end: ReadDate | null
  ongoing: boolean
}

type MonthNames = ReadonlyMap<string, MonthName>

const seasons = new Map([
  ['spring', 3],
  ['summer', 6],
  ['fall', 9],
  ['autumn', 9],
  ['winter', 12],
])

const spacedRange = / (?:[-–—~～－]+|to|through|until|至|到) /
const dash = /[-–—~～－]+|至(?!今)|到/g

const clean = (text: string): string => text.replaceAll(/\s+/g, ' ').trim().toLowerCase()

/** "2024年6月至今" has no sign between its parts. */
const parted = (text: string): string => text.replace(/(?<=[\d年月日]) ?至今$/, ' - 至今')

/** "2024年3月-6月" tells its year once. */
function inYearOf({ year, month }: ReadDate, end: string): string {
  const last = Number(/^ ?(\d{1,2}) ?月?$/.exec(end)?.[1])
  return month && last > month ? `${year}-${last}` : end
}

const allPresentWords = Object.values(presentWords).flat().map(clean)

/** Years and months that no one means make the text unreadable. */
function date(style: DateStyle, year: number, month: number | null = null): ReadDate | null {
  if (year < 1900 || year > 2100) return null
  if (month !== null && (month < 1 || month > 12)) return null
  return { year, month, style }
}

function readNamedMonth(word: string, hasDay: boolean, year: number, months: MonthNames) {
  const name = months.get(monthKey(word))
  if (name) return date(hasDay ? 'day' : name.style, year, name.month)
  const season = seasons.get(word)
  return season ? date('season', year, season) : null
}

/** "ongoing" for a word that means "until now", null for a text that is no date. */
function parseDateEndpoint(
  typed: string,
  months: MonthNames,
  present: ReadonlySet<string>,
): ReadDate | 'ongoing' | null {
  const text = clean(typed)
  if (!text) return null
  if (present.has(text.replace(/\p{P}+$/u, ''))) return 'ongoing'

  if (/^\d{4}年?$/.test(text)) return date('year', Number.parseInt(text, 10))
  const iso = /^(\d{4})-(\d{1,2})(-\d{1,2})?$/.exec(text)
  if (iso) return date(iso[3] ? 'day' : 'iso', Number(iso[1]), Number(iso[2]))
  const chinese = /^(\d{4}) ?([./年]) ?(\d{1,2})(?: ?月)?([./ ]?\d{1,2}日?)?$/.exec(text)
  if (chinese) {
    const style = chinese[4] ? 'day' : chinese[2] === '年' ? 'short' : 'iso'
    return date(style, Number(chinese[1]), Number(chinese[3]))
  }
  const numeric = /^(\d{1,2})[/.](\d{4})$/.exec(text)
  if (numeric) return date('numeric', Number(numeric[2]), Number(numeric[1]))
  const day = /^(\d{1,2})[/.](\d{1,2})[/.](\d{4})$/.exec(text)
  if (day) {
    const first = Number(day[1])
    return date('day', Number(day[3]), first >= 1 && first <= 12 ? first : Number(day[2]))
  }
  // Vowel signs of Indic scripts count as marks, not as letters.
  const named = /^([\p{L}\p{M}]+)\.? (\d{1,2},? )?(\d{4})$/u.exec(text)
  if (named) return readNamedMonth(named[1]!, Boolean(named[2]), Number(named[3]), months)
  return null
}

/** A span, or one date as its start; a word for "until now" alone is none. */
function parsePeriod(
  typed: string,
  locale: string,
  morePresentWords: readonly string[] = [],
): ParsedPeriod | null {
  const text = parted(clean(typed))
  if (!text) return null
  const months = monthNameTable(locale)
  const present = new Set([...allPresentWords, ...morePresentWords.map(clean)])
  const read = (part: string) => parseDateEndpoint(part, months, present)

  const whole = read(text)
  if (whole === 'ongoing') return null
  if (whole) return { start: whole, end: null, ongoing: false }

  const readPair = (left: string, right: string): ParsedPeriod | null => {
    const start = read(left)
    if (!start || start === 'ongoing') return null
    const end = read(inYearOf(start, right))
    if (!end) return null
    return end === 'ongoing' ? { start, end: null, ongoing: true } : { start, end, ongoing: false }
  }

  const spaced = spacedRange.exec(text)
  const pair =
    spaced && readPair(text.slice(0, spaced.index), text.slice(spaced.index + spaced[0].length))
  if (pair) return pair
  for (const { 0: sign, index } of text.matchAll(dash)) {
    const split = readPair(text.slice(0, index), text.slice(index + sign.length))
    if (split) return split
  }
  return null
}

function parseSingleDate(typed: string, locale: string): ReadDate | null {
  const read = parseDateEndpoint(typed, monthNameTable(locale), new Set(allPresentWords))
  return read === 'ongoing' ? null : read
}

const isExact = (read: ReadDate | null): boolean =>
  read === null || (read.style !== 'day' && read.style !== 'season')

function dateValue(read: ReadDate | null): string | null {
  if (!read) return null
  const year = String(read.year)
  return read.month ? `${year}-${String(read.month).padStart(2, '0')}` : year
}

/** Never fails: what it can't read stays as it was typed. */
export function parseResumeDateRange(
  typed: string,
  locale: string,
  mode: 'single' | 'range',
): ResumeDates {
  const raw = typed.trim()
  const nothing: ResumeDates = { start: null, end: null, present: false }
  if (!raw) return nothing
  const single = mode === 'single' ? parseSingleDate(raw, locale) : null
  const period =
    mode === 'single'
      ? single && { start: single, end: null, ongoing: false }
      : parsePeriod(raw, locale, [presentLabel(locale)])
  if (!period?.start) return { ...nothing, raw }
  return {
    start: dateValue(period.start),
    end: dateValue(period.end),
    present: period.ongoing,
    ...(isExact(period.start) && isExact(period.end) ? {} : { raw }),
  }
}

/** The style that most of the texts were typed in. */
export function inferDateFormat(texts: readonly string[], locale: string): ResumeDateFormat {
  const counts: Record<ResumeDateFormat, number> = { short: 0, long: 0, numeric: 0, iso: 0 }
  for (const text of texts) {
    const period = parsePeriod(text, locale)
    for (const read of [period?.start, period?.end]) {
      if (read && read.style in counts) counts[read.style as ResumeDateFormat] += 1
    }
  }
  const formats = ['short', 'long', 'numeric', 'iso'] as const
  return formats.reduce((best, format) => (counts[format] > counts[best] ? format : best))
}
