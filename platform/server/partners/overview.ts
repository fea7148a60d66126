import type { Store } from '@/platform/server/store'
import { beijingMidnight } from '@/web/model/beijing-day'
import type { PartnerDailyCount, PartnerFigures } from '@/web/model/partners/partner-view'
import type { Partner } from './kinds'

const DAY = 86_400_000

/** Calendar days, both of them included. */
export interface Days {
  start: string
  end: string
}

const isWithin = ({ start, end }: Days, day: string) => start <= day && day <= end

/** As a record of a period says it: two moments, the second one no longer in it. */
export const periodOf = ({ start, end }: Days) => ({
  start: new Date(beijingMidnight(start)).toISOString(),
  end: new Date(beijingMidnight(end) + DAY).toISOString(),
})

/** A device that came by the links of two partners is one visitor. */
export function figuresOf(
  { partnerVisits, partnerRegistrations }: Store,
  partners: readonly Partner[],
  days: Days,
): PartnerFigures {
  const visits = partners.flatMap(({ id }) => partnerVisits.under(id))
  const registrations = partners.flatMap(({ id }) => partnerRegistrations.under(id))
  const visitors = visits.filter(({ day }) => isWithin(days, day)).map(({ deviceId }) => deviceId)
  return {
    visitors: new Set(visitors).size,
    registered: registrations.filter(({ day }) => isWithin(days, day)).length,
    registeredAllTime: registrations.length,
  }
}

/** Every day of the range, the latest first. */
export function dailyCounts(
  { partnerRegistrations }: Store,
  partners: readonly Partner[],
  { start, end }: Days,
): PartnerDailyCount[] {
  const counts = new Map<string, number>()
  for (let time = Date.parse(end); time >= Date.parse(start); time -= DAY) {
    counts.set(new Date(time).toISOString().slice(0, 10), 0)
  }
  for (const { day } of partners.flatMap(({ id }) => partnerRegistrations.under(id))) {
    const count = counts.get(day)
    if (count !== undefined) counts.set(day, count + 1)
  }
  return [...counts].map(([date, registered]) => ({ date, registered }))
}

const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7))

/** The monthly bonus counts for each calendar month that the range touches. */
export const payableCents = (
  { unitPriceCents, monthlyBonusCents }: Partner,
  { start, end }: Days,
  registered: number,
): number => registered * unitPriceCents + (monthOf(end) - monthOf(start) + 1) * monthlyBonusCents
