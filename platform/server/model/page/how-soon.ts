import { captionOf } from '@/platform/server/profiles/form-captions'
import { AFTER_SCHOOL, ANY, ANYTIME } from '@/platform/server/profiles/open-answers'
import { nextMonthAfter, nextWorkday } from '@/platform/server/profiles/told-days'
import { spansIn } from '@/web/model/applications/spoken-spans'
import type { Control } from './form-page'

/** Some lists ask how soon: 一周内, 三个月内, 毕业后. What is later than all of them is the one without a span. */
export function spanFor(options: string[], value: string, now: number): string | undefined {
  const spans = options.flatMap((option) => {
    const [span] = option.endsWith('内') ? spansIn(option) : []
    return span ? [{ option, days: span.most }] : []
  })
  const others = options.filter((option) => !spans.some((one) => one.option === option))
  if (spans.length < 2 || !/^\d{4}-\d\d-\d\d$/.test(value)) return undefined
  const days = (Date.parse(value) - now) / 86_400_000
  const fitting = spans.toSorted((a, b) => a.days - b.days).find((one) => days <= one.days)
  return fitting?.option ?? (others.length === 1 ? others[0] : undefined)
}

const ASKS_WHEN = /时间|何时|什么时候/

interface Known {
  now: number
  /** When its user finishes school. */
  graduation: string
  /** Nobody begins such a job before. */
  isForGraduates: boolean
}

/**
 * What a form takes of 随时 and 毕业后: its own word for it, how soon, or a day where it wants one. `isTried`:
 * the list has been looked into, or the field has refused the word.
 */
export function soonestFor(
  { takes, name, options }: Control,
  said: string,
  offered: string[],
  isTried: boolean,
  { now, graduation, isForGraduates }: Known,
): string | undefined {
  const isDay =
    takes === 'day' || captionOf(name).endsWith('日期') || (isTried && ASKS_WHEN.test(name))
  const all = [...options, ...offered]
  const first = nextMonthAfter(graduation, now)
  if (AFTER_SCHOOL.test(said)) {
    return all.find((option) => AFTER_SCHOOL.test(option)) ?? ((isDay && first) || undefined)
  }
  if (!ANYTIME.test(said) && !(isDay && ANY.test(said))) return undefined
  const own = all.find((option) => /随时|立[即刻]|马上/.test(option))
  const day = (isForGraduates && first) || nextWorkday(now)
  return own ?? spanFor(all, day, now) ?? (isDay ? day : undefined)
}
