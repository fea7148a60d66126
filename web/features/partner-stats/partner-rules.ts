import { beijingDay } from '@/web/model/beijing-day'
import type { Period } from '@/web/model/field-types'

/** Calendar days in Beijing, both of them included. */
export interface DateRange {
  startDate: string
  endDate: string
}

export const isViewingKey = (text: string): boolean => /^[0-9a-f]{64}$/.test(text)

const firstOfMonth = (day: string) => `${day.slice(0, 7)}-01`
const dayBefore = (day: string) => new Date(Date.parse(day) - 86_400_000).toISOString().slice(0, 10)

const thisMonth = (today: string): DateRange => ({ startDate: firstOfMonth(today), endDate: today })

/** The ranges that one press chooses, by their labels. */
export const periods: Record<string, (today: string) => DateRange> = {
  今日: (today) => ({ startDate: today, endDate: today }),
  本月: thisMonth,
  上月: (today) => thisMonth(dayBefore(firstOfMonth(today))),
}

/** The days of an answered range, whose end is the first moment after it. */
export const daysOf = ({ start, end }: Period): string =>
  `${beijingDay(Date.parse(start))} — ${beijingDay(Date.parse(end) - 1)}`

export const yuan = (cents: number | null): string =>
  `¥${((cents ?? 0) / 100).toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`
