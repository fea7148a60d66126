export interface FilterOption {
  value: string
  label: string
  /** How many things it would leave; null when nobody counted */
  count?: number | null
}

const MOST_LISTED = 100

/** The offered options, then chosen values that are not offered (any more): they can be taken back. */
export function filterEntries(
  options: readonly FilterOption[],
  chosen: readonly string[],
): FilterOption[] {
  const offered = new Set(options.map(({ value }) => value))
  const own = chosen.filter((value) => !offered.has(value))
  return [...options, ...own.map((value) => ({ value, label: value, count: null }))]
}

/** The entries to list for a search, and how many more there are. */
export function matchEntries(entries: readonly FilterOption[], search: string, most = MOST_LISTED) {
  const wanted = search.trim().toLowerCase()
  const found = entries.filter(({ label }) => label.toLowerCase().includes(wanted))
  return {
    listed: found.slice(0, most),
    further: Math.max(0, found.length - most),
  }
}

/** Answers in the order of the entries, whatever the order of the clicks. */
export function toggleEntry(
  entries: readonly FilterOption[],
  chosen: readonly string[],
  value: string,
): string[] {
  const isChosen = (entry: string) => (entry === value) !== chosen.includes(entry)
  return entries.map((entry) => entry.value).filter(isChosen)
}
