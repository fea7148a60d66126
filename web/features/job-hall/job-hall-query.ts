import type { LocationQuery, LocationQueryRaw } from 'vue-router'
import { z } from 'zod'
import { DateText } from '@/web/model/field-types'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { jobIndustries } from '@/web/model/jobs/job-industries'
import { dedicatedJobSourceId, type JobListQuery } from '@/web/model/jobs/job-query'
import {
  ApplyType,
  CompanyTag,
  EducationLevel,
  ExperienceLevel,
  PostedWithin,
  RecruitType,
} from '@/web/model/jobs/job-vocabulary'

type Rule = (text: string) => string

const unique = (items: string[]) => [...new Set(items)]
const pieces = (text: string) => text.split(',')
const asItIs: Rule = (text) => text

/** Names of at most `length` characters, the first `count` of them. */
const names =
  (length: number, count: number): Rule =>
  (text) =>
    unique(pieces(text).map((piece) => piece.trim()))
      .filter((name) => name !== '' && name.length <= length)
      .slice(0, count)
      .join()

const words =
  (vocabulary: z.ZodType): Rule =>
  (text) =>
    unique(pieces(text).filter((word) => vocabulary.safeParse(word).success)).join()

const oneOf =
  (vocabulary: z.ZodType): Rule =>
  (text) =>
    vocabulary.safeParse(text).success ? text : ''

const years: Rule = (text) =>
  unique(pieces(text).filter((year) => /^(20\d\d|2100)$/.test(year)))
    .slice(0, 10)
    .join()

const industries: Rule = (text) =>
  pieces(names(100, 20)(text))
    .filter((name) => jobIndustries.some((known) => known === name))
    .join()

/** Each filter with its name in the address, the length that is read of it, and what it may hold. */
const filterTable = {
  positions: ['positions', 160, names(30, 5)],
  q: ['q', 100, asItIs],
  city: ['city', 200, names(30, 5)],
  recruitType: ['type', 100, words(RecruitType)],
  sourceId: ['source', 100, oneOf(z.literal(dedicatedJobSourceId))],
  category: ['category', 32, asItIs],
  subcategory: ['subcategory', 32, asItIs],
  categoryL3: ['categoryL3', 32, asItIs],
  education: ['education', 100, words(EducationLevel)],
  companyTags: ['companyTags', 200, words(CompanyTag)],
  experience: ['experience', 100, words(ExperienceLevel)],
  graduationYears: ['graduationYears', 60, years],
  majors: ['majors', 2020, names(100, 20)],
  industries: ['industries', 2000, industries],
  overseasStudents: ['overseasStudents', 100, oneOf(z.enum(['true', 'false']))],
  postedWithin: ['postedWithin', 100, oneOf(PostedWithin)],
  postedFrom: ['postedFrom', 100, oneOf(DateText)],
  postedTo: ['postedTo', 100, oneOf(DateText)],
  updatedWithin: ['updatedWithin', 100, oneOf(PostedWithin)],
  applyType: ['apply', 100, oneOf(ApplyType.exclude(['qr']))],
} satisfies Partial<Record<keyof JobListQuery, [key: string, length: number, rule: Rule]>>

export type JobFilterField = keyof typeof filterTable

/** Every filter as text: a list holds its items joined by commas, and an empty one is not set. */
export type JobFilters = Record<JobFilterField, string>

/** All that the job hall is filtered by. */
export interface HallFilters extends JobFilters {
  /** Names of employers, at most 20. */
  companies: string[]
}

export const jobFilterFields = Object.keys(filterTable) as JobFilterField[]

/** What each filter is called in the address; the server's calls know other names. */
export const jobFilterQueryKeys = Object.fromEntries(
  jobFilterFields.map((field) => [field, filterTable[field][0]]),
) as JobFilters

/** The filters counted as advanced. */
export const advancedJobFilterKeys = [
  'experience',
  'graduationYears',
  'majors',
  'industries',
  'overseasStudents',
] as const satisfies JobFilterField[]

export const noJobFilters = (): HallFilters => ({
  ...(Object.fromEntries(jobFilterFields.map((field) => [field, ''])) as JobFilters),
  companies: [],
})

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value])

function readCompanies(query: LocationQuery): string[] {
  const texts = listOf(query['company']).filter((name) => typeof name === 'string')
  return unique(texts.map((name) => name.trim().slice(0, 200)).filter(Boolean)).slice(0, 20)
}

/**
 * Reads an address that anybody may have written. `defaultFrom` is the first day of posting when
 * the address says nothing about days.
 */
export function readJobFiltersFromQuery(query: LocationQuery, defaultFrom: string): HallFilters {
  const filters = noJobFilters()
  for (const field of jobFilterFields) {
    const [key, length, rule] = filterTable[field]
    const value = query[key]
    if (typeof value === 'string') filters[field] = rule(value.trim().slice(0, length))
  }
  if (!('postedFrom' in query) && !filters.postedWithin && !filters.postedTo) {
    filters.postedFrom = defaultFrom
  }
  return { ...filters, companies: readCompanies(query) }
}

const replacedKeys = new Set(
  ['from', 'intent', 'job', 'company', 'tab', 'profile'].concat(Object.values(jobFilterQueryKeys)),
)

/** The address's query with these filters in place of its own. */
export function writeJobFiltersToQuery(
  query: LocationQueryRaw,
  filters: HallFilters,
): LocationQueryRaw {
  const others = Object.entries(query).filter(([key]) => !replacedKeys.has(key))
  const set = jobFilterFields
    // Without the empty day, reading it back would bring the default one.
    .filter((field) => filters[field] !== '' || field === 'postedFrom')
    .map((field) => [jobFilterQueryKeys[field], filters[field]])
  return {
    ...Object.fromEntries(others),
    ...(query['from'] === 'seo' && { seoEntry: '1' }),
    profile: 'off',
    filters: 'custom',
    ...Object.fromEntries(set),
    ...(filters.companies.length > 0 && { company: [...filters.companies] }),
  }
}

/** The id of a job in an address; null when it is none. */
export function readJobId(value: unknown): number | null {
  const id = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : 0
  return id > 0 && Number.isSafeInteger(id) ? id : null
}

export const stripSeoEntryFlag = (query: LocationQueryRaw): LocationQueryRaw =>
  Object.fromEntries(Object.entries(query).filter(([key]) => key !== 'seoEntry'))

export const hasJobFilterQuery = (query: LocationQuery): boolean =>
  query['filters'] === 'custom' ||
  ['company', ...Object.values(jobFilterQueryKeys)].some((key) => key in query)

/** Equal for two queries that say the same, whatever the order of their keys. */
export function jobFilterQueryKey(query: LocationQueryRaw): string {
  const said = Object.entries(query).filter(([, value]) => value !== undefined)
  return JSON.stringify(
    said.map(([key, value]) => [key, listOf(value)]).toSorted(([a], [b]) => (a! < b! ? -1 : 1)),
  )
}

type LinkedJob = Pick<HallJob, 'title' | 'company' | 'brand' | 'subcategory' | 'recruitType'>

/** Queries of the hall for other jobs of the same employer, and for other jobs of the same kind. */
export function jobLinkQueries({ title, company, brand, subcategory, recruitType }: LinkedJob) {
  const type = RecruitType.safeParse(recruitType).data
  return {
    company: { tab: 'all', company: (brand || company).slice(0, 200) },
    direction: subcategory
      ? { tab: 'all', subcategory, ...(type && { type }) }
      : { tab: 'all', q: title.slice(0, 100) },
  }
}

/** Which groups of filters make sense for the chosen kinds of recruiting. */
export function jobFilterGroupVisibility(filters: JobFilters) {
  const types = filters.recruitType.split(',').filter(Boolean)
  const isWanted = (...wanted: string[]) =>
    types.length === 0 || types.some((type) => wanted.includes(type))
  return {
    experience: isWanted('social') || filters.experience !== '',
    campus:
      isWanted('campus', 'intern') ||
      filters.graduationYears !== '' ||
      filters.overseasStudents !== '',
  }
}
