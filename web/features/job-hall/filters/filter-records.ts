import type { z } from 'zod'
import type { HallSort } from '@/web/features/job-hall/hall-state'
import {
  type HallFilters,
  type JobFilterField,
  jobFilterFields,
  noJobFilters,
} from '@/web/features/job-hall/job-hall-query'
import { type JobHallFilters, jobHallFiltersSchema } from '@/web/model/jobs/job-hall-filters'
import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import { hasTwoRanges, isReversedRange } from '@/web/model/jobs/job-query'
import { CompanyTag, RecruitType } from '@/web/model/jobs/job-vocabulary'

/** An older word counts as the order that took its place. */
export const normalizeHallSort = (sort: unknown): HallSort =>
  sort === 'recent' ? 'recent' : 'auto'

export const splitValues = (values: string): string[] => values.split(',').filter(Boolean)

/** What the hall begins with: wishes rank the jobs, only what its user sets narrows them. */
export const firstFilters = (saved: JobHallFilters | null, defaultFrom: string): HallFilters =>
  saved ? filtersFromSavedFilters(saved) : { ...noJobFilters(), postedFrom: defaultFrom }

/** Servers refuse to search by a word of another version. */
const known = (words: z.ZodEnum, wished: readonly string[]): string =>
  wished.filter((word) => words.options.includes(word)).join()

/** What a profile's wishes filter by, among the jobs of the usual days. */
export function filtersFromPreferences(
  preferences: JobPreferences | null,
  defaultFrom: string,
): HallFilters {
  const { positions = [], cities = [], recruitTypes = [], companyTags = [] } = preferences ?? {}
  return {
    ...noJobFilters(),
    postedFrom: defaultFrom,
    positions: positions.join(),
    city: cities.join(),
    recruitType: known(RecruitType, recruitTypes),
    companyTags: known(CompanyTag, companyTags),
  }
}

export function filtersFromSavedFilters({ filters: saved }: JobHallFilters): HallFilters {
  const filters = { ...noJobFilters(), companies: [...(saved.companies ?? [])] }
  for (const field of jobFilterFields) filters[field] = [saved[field] ?? ''].flat().join()
  return filters
}

/** As a profile keeps it; null for days that contradict each other, which nobody can save. */
export function savedFiltersRecord(filters: HallFilters, sort: HallSort): JobHallFilters | null {
  const set = jobFilterFields.filter((field) => filters[field] !== '')
  const record = {
    ...Object.fromEntries(set.map((field) => [field, filters[field]])),
    ...(filters.positions && { positions: splitValues(filters.positions) }),
    ...(filters.companies.length > 0 && { companies: filters.companies }),
  }
  return jobHallFiltersSchema.safeParse({ filters: record, sort }).data ?? null
}

/** An address can name days that contradict each other; the server would refuse the whole list. */
export function withSoundDays(filters: HallFilters): HallFilters {
  const { postedWithin, postedFrom, postedTo } = filters
  const range = { ...(postedWithin && { postedWithin: 'today' as const }), postedFrom, postedTo }
  if (!hasTwoRanges(range) && !isReversedRange(postedFrom, postedTo)) return filters
  return { ...filters, postedFrom: '', postedTo: '' }
}

const listFields: ReadonlySet<JobFilterField> = new Set([
  'positions',
  'city',
  'recruitType',
  'companyTags',
  'experience',
  'graduationYears',
  'majors',
  'industries',
])
const asSet = (values: string) => [...new Set(splitValues(values))].toSorted().join()

/** Whether the hall shows just what the preferences ask for. */
export function filtersMatchPreferences(
  filters: HallFilters,
  preferences: JobPreferences | null,
  defaultFrom: string,
): boolean {
  const wished = filtersFromPreferences(preferences, defaultFrom)
  const isEqual = (field: JobFilterField) =>
    listFields.has(field)
      ? asSet(filters[field]) === asSet(wished[field])
      : filters[field] === wished[field]
  return hasWishes(wished) && filters.companies.length === 0 && jobFilterFields.every(isEqual)
}

/** Whether the preferences say anything that jobs can be filtered by. */
export const hasWishes = ({ positions, city, recruitType, companyTags }: HallFilters): boolean =>
  [positions, city, recruitType, companyTags].some(Boolean)
