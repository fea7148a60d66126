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
  return place - ((today.getUTCDay() + 6) % 7) + 7 * (weeksAhead[week] ?? 0)
}

/** A year that is told by its distance. */
const years: { [word: string]: number } = { 去年: -1, 今年: 0, 明年: 1, 后年: 2 }

/** "明年6月" and, where the month is known, "18号". */
function dateIn(text: string, shown: string, today: Date): string | undefined {
  const two = (part: string) => part.padStart(2, '0')
  const [, year = '', month = '', day] =
    /^([去今明后]年)(\d{1,2})月(?:份|底|初|(\d{1,2})[日号])?$/.exec(text) ?? []
  if (year)
    return [today.getUTCFullYear() + years[year]!, two(month), ...(day ? [two(day)] : [])].join('-')
  const [known] = /^\d{4}-\d\d/.exec(shown) ?? []
  const [, alone] = /^(\d{1,2})[日号]?$/.exec(text) ?? []
  return known && alone ? `${known}-${two(alone)}` : undefined
}

/** Lies behind whoever tells it: without its year nobody knows which is meant. */
const PAST = /出生|生日|入学|入党|入团/

/** A date as a form's field of that name wants it. */
export const dayFor = (name: string, word: string, shown: string, now: number): string =>
  PAST.test(name) && !/\d{4}/.test(shown) && /^\d{1,2}月/.test(word.trim())
    ? word
    : dayIn(word, shown, now)

/**
 * "3月1日" and "下周一" with their year, as a form wants it. Without one, a day is in the year that the field shows
 * already, or the next of its name. Other words stay as they are.
 */
export function dayIn(word: string, shown: string, now: number): string {
  const text = word.replaceAll(/\s/g, '')
  const today = new Date(now + TIME_ZONE)
  const days = daysTo(text, today)
  if (days !== undefined) return written(today.getTime() + days * DAY)
  const told = dateIn(text, shown, today)
  if (told) return told
  const [, month, day] = /^(\d{1,2})月(\d{1,2})[日号]?$/.exec(text) ?? []
  if (!month) return word
  const dayOf = (year: number) => Date.UTC(year, Number(month) - 1, Number(day))
  const year = Number(/\d{4}/.exec(shown)?.[0] ?? today.getUTCFullYear())
  const isPast = !/\d{4}/.test(shown) && dayOf(year) < today.getTime() - DAY
  return written(dayOf(isPast ? year + 1 : year))
}
