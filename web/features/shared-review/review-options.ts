import type { ReviewOption, ReviewRoundField } from '@/web/model/reviews/review-field'

/** Some sites name an option's own label at the end of its path, others only what lies above it. */
const wholePath = ({ path, label }: ReviewOption): string[] =>
  path.at(-1) === label ? path : [...path, label]

export const optionText = (option: ReviewOption): string =>
  wholePath(option).filter(Boolean).join(' / ')

/** Chosen level by level, not from one long list. */
export const hasLevels = ({ kind, options }: ReviewRoundField): boolean =>
  (kind === 'tree' || kind === 'cascade') && options.some(({ path }) => path.length > 0)

const beginsWith = (path: readonly string[], levels: readonly string[]) =>
  levels.every((level, place) => path[place] === level)

/** What can be chosen on each level below the choices made so far. */
export function levelsOf(options: readonly ReviewOption[], chosen: readonly string[]): string[][] {
  const paths = options.map(wholePath)
  const depth = Math.max(...paths.map(({ length }) => length))
  return Array.from({ length: depth }, (_, level) => {
    if (chosen.length < level) return []
    const reached = paths.filter((path) => beginsWith(path, chosen.slice(0, level)))
    return [...new Set(reached.flatMap((path) => path[level] ?? []))]
  })
}

export const valueAt = (options: readonly ReviewOption[], chosen: readonly string[]) =>
  options.find((option) => {
    const path = wholePath(option)
    return path.length === chosen.length && beginsWith(path, chosen)
  })?.value ?? null

export function pathTo(options: readonly ReviewOption[], value: unknown): string[] {
  const option = options.find((one) => one.value === value)
  return option ? wholePath(option) : []
}

/** The chosen one stays in the list, whatever is searched for. */
export const narrowOptions = (options: readonly ReviewOption[], words: string, chosen: unknown) =>
  options.filter(({ label, value }) => label.includes(words.trim()) || value === chosen)
