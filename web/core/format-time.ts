type Time = string | number | Date | null | undefined

const MINUTE = 60_000
const twoDigits = (count: number) => String(count).padStart(2, '0')

function readTime(value: Time): Date | null {
  const date = value ? new Date(value) : null
  return date && !Number.isNaN(date.getTime()) ? date : null
}

/** How long ago, for lists: "5 分钟前", "昨天", from a week on the date. Empty without a time. */
export function formatRelativeTime(value: Time, now: number = Date.now()): string {
  const time = readTime(value)
  if (!time) return ''
  const minutes = Math.floor(Math.max(0, now - time.getTime()) / MINUTE)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return '刚刚'
  if (hours < 1) return `${minutes} 分钟前`
  if (days < 1) return `${hours} 小时前`
  if (days === 1) return '昨天'
  return days < 7 ? `${days} 天前` : `${time.getMonth() + 1}/${time.getDate()}`
}

/** The day on the user's own calendar, as 2026-12-31. Empty without a time. */
export function formatDay(value: Time): string {
  const time = readTime(value)
  if (!time) return ''
  return [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(twoDigits).join('-')
}

/**
 * The time of day, as 09:05. Empty without a time. By hand, since a page's first Intl formatter takes
 * some 50 ms, and lists that only tell how long ago need none.
 */
export function formatClockTime(value: Time): string {
  const time = readTime(value)
  return time ? `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}` : ''
}

/** The day and the time of day. Empty without a time. */
export const formatMoment = (value: Time): string =>
  `${formatDay(value)} ${formatClockTime(value)}`.trim()
