import { inDigits } from '@/web/model/numerals'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR
/** Users and their forms are in China. */
const TIME_ZONE = 8 * HOUR

const ahead: { [word: string]: number } = { 今天: 0, 明天: 1, 后天: 2 }
const weeksAhead: { [word: string]: number } = { 下: 1, 下下: 2 }
const WEEK = '一二三四五六日'

const written = (day: number) => new Date(day).toISOString().slice(0, 10)

/** Days from now to a day that is told by its place in a week; nothing for other words. */
function daysTo(text: string, today: Date): number | undefined {
  const [, week = '', name] =
    /^(下下|下|这|本)?(?:周|星期|礼拜)([一二三四五六日天])$/.exec(text) ?? []
  if (!name) return Object.hasOwn(ahead, text) ? ahead[text] : undefined
  const place = WEEK.indexOf(name === '天' ? '日' : name)
  const days = place - ((today.getUTCDay() + 6) % 7) + 7 * (weeksAhead[week] ?? 0)
  return days < 0 && week === '' ? days + 7 : days
}

/** The first day for whoever can come at any time. */
export function nextWorkday(now: number): string {
  const tomorrow = now + TIME_ZONE + DAY
  const weekendLeft = [1, 0, 0, 0, 0, 0, 2][new Date(tomorrow).getUTCDay()]!
  return written(tomorrow + weekendLeft * DAY)
}

/** The first day of the month behind that of a date; nothing once that is over. */
export function nextMonthAfter(date: string, now: number): string {
  const [, year, month] = /^(\d{4})-(\d{2})/.exec(date) ?? []
  const day = Date.UTC(Number(year), Number(month), 1)
  return month && day > now ? written(day) : ''
}

/** "十二月" as "12月", "二零零二年" as "2002年". */
const withDigits = (text: string): string => inDigits(text, '[年月日号]')

const DATE =
  /^(?:(\d{4}|\d{2}|[去今明后])年)?(\d{1,2})月份?(?:(\d{1,2})[日号]?|(初|[上中下]旬|中|底|末))?$/
/** Years told by their distance. */
const distances: { [word: string]: number } = { 去: -1, 今: 0, 明: 1, 后: 2 }
/** The day that stands for a part of a month; the end is its last one. */
const parts: { [word: string]: number } = { 初: 1, 上旬: 1, 中: 15, 中旬: 15, 下旬: 21 }
/** "2026年6月到现在" is no day. */
const GOES_ON = /[-~～—–至到]\s*(?:现在|今$)/
const IS_DATE = /日期|时间|年月|生日|哪天|几号|何时|什么时候/
/** Lies behind whoever tells it: without a year nobody knows which is meant. */
const PAST = /出生|生日|入学|入党|入团/

function yearIn(told: string, shown: string, now: number): number | undefined {
  const distance = distances[told]
  if (distance !== undefined) return now + distance
  if (told.length === 2) return Number(told) + (Number(told) > now % 100 ? 1900 : 2000)
  return Number(told || /^\d{4}/.exec(shown)?.[0]) || undefined
}

/** "9.18" is a day, "75.3" a month, "04.9.18" a whole date. */
const inWords = (name: string, text: string): string =>
  text
    .replace(/^(\d\d|\d{4})[./-](\d{1,2})[./-](\d{1,2})$/, '$1年$2月$3日')
    .replace(/^(\d{1,2})[./-](\d{1,2})$/, (_, first: string, last: string) =>
      Number(first) > 12 || name.includes('年月') ? `${first}年${last}月` : `${first}月${last}日`,
    )

/** "8月底 25号左右", "6月20号答辩 25号能来": the last word is the day. */
function lastDayIn(said: string): string {
  const days = withDigits(said)
    .split(/[\s，,。；;]+/)
    .filter((part) => /\d/.test(part))
  const [last = '', month = ''] = [days.at(-1), /\d{1,2}月/.exec(days.at(-2) ?? '')?.[0]]
  if (!month || /或|不行|[到至~—–-]\s*\d/.test(said)) return ''
  const [, day] = /^\D*(\d{1,2}[日号])\D*$/.exec(last) ?? []
  return day ? month + day : last
}

/** Letters in which a date is told. */
const LONGEST = 14

/**
 * A date as the form's field of that name wants it: "3月1日", "七月初", "明年6月", "04年9月18日" and "下周一" with
 * their year. Without one, a day is in the year that the field shows already, or the next of its name; alone it is in
 * the month that is known. Other words stay as they are.
 */
export function dayFor(name: string, word: string, shown: string, now: number): string {
  const day = dayOf(name, word, shown, now)
  if (day !== word || !IS_DATE.test(name) || GOES_ON.test(word) || word.includes('除')) return day
  const last = lastDayIn(word)
  if (last) return dayFor(name, last, shown, now)
  // "下周一就能入职", "拿到毕业证就可以，大概6月25"
  for (let length = Math.min(word.length - 1, LONGEST); length > 1; length -= 1) {
    for (let at = 0; at + length <= word.length; at += 1) {
      const said = word.slice(at, at + length)
      const found = /\d/.test(word.slice(0, at) + word.slice(at + length))
        ? said
        : dayOf(name, said, shown, now)
      if (found !== said) return found
    }
  }
  return word
}

function dayOf(name: string, word: string, shown: string, now: number): string {
  const today = new Date(now + TIME_ZONE)
  const plain = withDigits(word.replaceAll(/\s/g, '')).replace(
    /^([下本这])个?月(?=.)/,
    (_, which) => `${((today.getUTCMonth() + Number(which === '下')) % 12) + 1}月`,
  )
  const text = IS_DATE.test(name) ? inWords(name, plain) : plain
  const days = daysTo(text, today)
  if (days !== undefined) return written(today.getTime() + days * DAY)
  const two = (part: number) => String(part).padStart(2, '0')
  const [known] = /^\d{4}-\d\d(?!\d)/.exec(shown) ?? []
  if (known && /^月[初底末]$/.test(text)) {
    return dayOf('日期', `${known.replace('-', '年')}${text}`, '', now)
  }
  const [, alone] = /^(\d{1,2})[日号]?$/.exec(text) ?? []
  if (known && alone && IS_DATE.test(name)) return `${known}-${two(Number(alone))}`
  const [, told = '', month = '', day, part] = DATE.exec(text) ?? []
  const isPast = PAST.test(name)
  const given = yearIn(told, shown, today.getUTCFullYear())
  if (!month || (isPast && !given)) return word
  const dayIn = (year: number) =>
    Number(day) ||
    (part && !isPast && (parts[part] ?? new Date(Date.UTC(year, Number(month), 0)).getUTCDate()))
  const next = today.getUTCFullYear()
  const isOver = Date.UTC(next, Number(month) - 1, dayIn(next) || 31) < today.getTime() - DAY
  const year = given ?? (isOver ? next + 1 : next)
  return [year, two(Number(month)), ...(dayIn(year) ? [two(Number(dayIn(year)))] : [])].join('-')
}
