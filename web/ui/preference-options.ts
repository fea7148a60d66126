export interface PreferenceOption {
  value: string
  label: string
}

const MOST_LISTED = 60

export function labelOf(value: string, options: readonly PreferenceOption[]): string {
  return options.find((option) => option.value === value)?.label ?? value
}

/** The offered options and the user's own values, narrowed by the search. */
export function visibleOptions(
  options: readonly PreferenceOption[],
  chosen: readonly string[],
  search: string,
): PreferenceOption[] {
  const wanted = search.trim().toLowerCase()
  const offered = new Set(options.map((option) => option.value))
  const own = chosen
    .filter((value) => !offered.has(value))
    .map((value) => ({ value, label: value }))
  return [...options, ...own]
    .filter((option) => option.label.toLowerCase().includes(wanted))
    .slice(0, MOST_LISTED)
}

/** The typed text when it may be added as a value of its own, else null. */
export function addableText(
  search: string,
  chosen: readonly string[],
  visible: readonly PreferenceOption[],
  maxLength: number,
): string | null {
  const text = search.trim()
  const free = !chosen.includes(text) && !visible.some((option) => option.label === text)
  return text && text.length <= maxLength && free ? text : null
}
