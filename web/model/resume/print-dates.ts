import type { ResumeDateFormat, ResumeDates } from './dates'
import { dateFormatter } from './month-names'
import { presentLabel } from './present-words'

const formatters = new Map<string, Intl.DateTimeFormat>()

function yearAndMonth(locale: string, width: 'short' | 'long'): Intl.DateTimeFormat {
  const key = `${width} ${locale}`
  const known = formatters.get(key)
  if (known) return known
  const options = { year: 'numeric', month: width } as const
  const formatter = dateFormatter(locale, options) ?? dateFormatter('en-US', options)!
  formatters.set(key, formatter)
  return formatter
}

function formatDateEndpoint(value: string, locale: string, format: ResumeDateFormat): string {
  const [year = '', month] = value.split('-')
  if (!month || format === 'iso') return value
  if (format === 'numeric') return `${month}/${year}`
  return yearAndMonth(locale, format).format(Date.UTC(Number(year), Number(month) - 1, 1))
}

export function formatPeriod(
  dates: ResumeDates,
  locale: string,
  format: ResumeDateFormat,
  present = presentLabel(locale),
): string {
  if (dates.raw !== undefined) return dates.raw
  const start = dates.start ? formatDateEndpoint(dates.start, locale, format) : ''
  const lastDate = dates.end ? formatDateEndpoint(dates.end, locale, format) : ''
  const end = dates.present ? present : lastDate
  return [start, end].filter(Boolean).join(' – ')
}
