/** A name that is full and abbreviated at once, as English "May", has the style "name". */
export interface MonthName {
  month: number
  style: 'long' | 'short' | 'name'
}

const tables = new Map<string, ReadonlyMap<string, MonthName>>()
const widths = ['long', 'short'] as const

export const monthKey = (name: string): string => name.trim().toLowerCase().replace(/\.$/, '')

/** None for a tag that isn't one. */
export function dateFormatter(
  locale: string,
  options: Intl.DateTimeFormatOptions,
): Intl.DateTimeFormat | null {
  try {
    return new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' })
  } catch {
    return null
  }
}

/** The month names of English and of the résumé's locale. */
export function monthNameTable(locale: string): ReadonlyMap<string, MonthName> {
  const known = tables.get(locale)
  if (known) return known
  const table = new Map<string, MonthName>()
  for (const each of new Set(['en-US', locale])) {
    for (const width of widths) addMonthNames(table, each, width)
  }
  if (!table.has('sept')) table.set('sept', { month: 9, style: 'short' })
  tables.set(locale, table)
  return table
}

function addMonthNames(
  table: Map<string, MonthName>,
  locale: string,
  width: 'long' | 'short',
): void {
  const formatter = dateFormatter(locale, { month: width })
  if (!formatter) return
  for (let month = 1; month <= 12; month += 1) {
    const name = monthKey(formatter.format(Date.UTC(2000, month - 1, 1)))
    if (!name) continue
    const other = table.get(name)
    table.set(name, { month, style: other && other.style !== width ? 'name' : width })
  }
}
