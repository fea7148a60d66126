const OFFSET = 8 * 3_600_000

/** The calendar day in Beijing at a moment (epoch milliseconds), as YYYY-MM-DD. */
export const beijingDay = (time: number): string =>
  new Date(time + OFFSET).toISOString().slice(0, 10)

/** When a day begins in Beijing, in epoch milliseconds. */
export const beijingMidnight = (day: string): number => Date.parse(day) - OFFSET
