import {
  advancedJobFilterKeys,
  type HallFilters,
  type JobFilterField,
} from '@/web/features/job-hall/job-hall-query'
import {
  applyTypeLabels,
  companyTagLabels,
  educationLabels,
  experienceLabels,
  labelOf,
  normalizeHongKongCity,
  postedWithinLabels,
  recruitTypeLabels,
} from '@/web/model/jobs/job-vocabulary'
import { splitValues } from './filter-records'
import { postingText } from './posting-days'

export interface FilterChip {
  /** What it filters by and the value, such as "城市：杭州". */
  text: string
  /** The filters once the chip is removed. */
  without: (filters: HallFilters) => HallFilters
}

export const textOfEducation = (level: string) =>
  level === 'none' ? '无学历限制' : labelOf(educationLabels, level)
export const textOfOverseas = (said: string) => (said === 'true' ? '明确接受' : '明确不接受')
const textOfUpdate = (range: string) =>
  range === 'today' ? '今日更新' : `${labelOf(postedWithinLabels, range)}更新`

type Named = [name: string, textOf?: (value: string) => string]
/** Told in words of their own, together, or not at all. */
type Apart = 'q' | 'companyTags' | 'postedWithin' | 'postedFrom' | 'postedTo' | 'sourceId'

/** In the order of their chips. */
const values: Record<Exclude<JobFilterField, Apart>, Named> = {
  updatedWithin: ['岗位更新', textOfUpdate],
  applyType: ['投递方式', (type) => labelOf(applyTypeLabels, type)],
  experience: ['经验要求', (level) => labelOf(experienceLabels, level)],
  graduationYears: ['毕业届别', (year) => `${year} 届`],
  majors: ['专业要求'],
  industries: ['所属行业'],
  overseasStudents: ['海外毕业生', textOfOverseas],
  recruitType: ['招聘类型', (type) => labelOf(recruitTypeLabels, type)],
  city: ['城市', normalizeHongKongCity],
  positions: ['职位'],
  category: ['职类'],
  subcategory: ['细分'],
  categoryL3: ['职位'],
  education: ['学历要求', textOfEducation],
}

/** A lower level says nothing without the one above it. */
const levelsBelow: Partial<Record<JobFilterField, JobFilterField[]>> = {
  category: ['subcategory', 'categoryL3'],
  subcategory: ['categoryL3'],
}

function withoutValue(filters: HallFilters, field: JobFilterField, value: string): HallFilters {
  const left = splitValues(filters[field]).filter((one) => one !== value)
  const below = levelsBelow[field] ?? []
  return {
    ...filters,
    ...Object.fromEntries(below.map((one) => [one, ''])),
    [field]: left.join(),
  }
}

const chipsOf = (
  filters: HallFilters,
  field: JobFilterField,
  [name, textOf = (value) => value]: Named,
): FilterChip[] =>
  splitValues(filters[field]).map((value) => ({
    text: `${name}：${textOf(value)}`,
    without: (now) => withoutValue(now, field, value),
  }))

/** Everything that narrows the list, each to be taken back by itself. */
export function filterChips(filters: HallFilters, defaultFrom: string): FilterChip[] {
  const posted = postingText(filters, defaultFrom)
  const anyDay = { postedWithin: '', postedFrom: '', postedTo: '' }
  return [
    ...(filters.q
      ? [{ text: `关键词：${filters.q}`, without: (now: HallFilters) => ({ ...now, q: '' }) }]
      : []),
    ...filters.companies.map((name) => ({
      text: `公司：${name}`,
      without: (now: HallFilters) => ({
        ...now,
        companies: now.companies.filter((one) => one !== name),
      }),
    })),
    ...chipsOf(filters, 'companyTags', ['企业标签', (tag) => labelOf(companyTagLabels, tag)]),
    ...(posted
      ? [{ text: `发布时间：${posted}`, without: (now: HallFilters) => ({ ...now, ...anyDay }) }]
      : []),
    ...Object.entries(values).flatMap(([field, named]) =>
      chipsOf(filters, field as JobFilterField, named),
    ),
  ]
}

/** What the usage event about a change tells; null when it is not worth one. */
export function advancedChange(before: HallFilters, after: HallFilters) {
  const changedFields = advancedJobFilterKeys.filter((field) => before[field] !== after[field])
  if (changedFields.length === 0) return null
  const counts = advancedJobFilterKeys.map((field) => [field, splitValues(after[field]).length])
  return { changedFields, selectedCounts: Object.fromEntries(counts) as Record<string, number> }
}
