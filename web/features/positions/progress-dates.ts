import { formatClockTime, formatDay } from '@/web/core/format-time'

/** Days, weeks and hours of the device's own time zone; times are epoch milliseconds. */
export const DAY = 86_400_000

const WEEKDAYS = '日一二三四五六'

/** 0 for a time that is missing or cannot be read. */
export const timeOrZero = (value: Date | string | null | undefined): number =>
  (value && new Date(value).getTime()) || 0

export const startOfLocalDay = (time: number): number => new Date(time).setHours(0, 0, 0, 0)

/** Calendar days from `now` to `time`; a change of summer time shifts nothing. */
export const daysBetween = (time: number, now: number): number =>
  Math.round((startOfLocalDay(time) - startOfLocalDay(now)) / DAY)

/** YYYY-MM-DD */
export const localDateKey = (time: number): string => formatDay(new Date(time))

/** As a date-and-time input holds it. */
export const localDateTimeValue = (time: number): string =>
  `${localDateKey(time)}T${formatClockTime(time)}`

/** Null for a day that the calendar doesn't have. */
export function readLocalDay(day: unknown): number | null {
  if (typeof day !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(day)) return null
  const noon = new Date(`${day}T12:00`).getTime()
  return localDateKey(noon) === day ? startOfLocalDay(noon) : null
}

/** 3/7 周五 */
export function formatShortDay(time: number): string {
  const date = new Date(time)
  return `${date.getMonth() + 1}/${date.getDate()} 周${WEEKDAYS[date.getDay()]}`
}

/** 2026/03/07 */
export const formatPositionDate = (value: Date | null | undefined): string =>
  timeOrZero(value) ? localDateKey(timeOrZero(value)).replaceAll('-', '/') : '暂无日期'

/** 2026/03/07 09:30 */
export const formatPositionTime = (value: Date): string =>
  `${formatPositionDate(value)} ${formatClockTime(value)}`

/** Moves by whole months and lands on the first day. */
export function startOfMonth(time: number, months = 0): number {
  const date = new Date(time)
  return new Date(date.getFullYear(), date.getMonth() + months, 1).getTime()
}

/** Six weeks around a month, from Monday on. */
export function monthGridDays(time: number): number[] {
  const first = new Date(startOfMonth(time))
  const stepBack = (first.getDay() + 6) % 7
  return Array.from({ length: 42 }, (_, index) =>
    new Date(first.getFullYear(), first.getMonth(), 1 - stepBack + index).getTime(),
  )
}
