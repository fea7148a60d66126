import { popularCities, positionCategories } from '@/web/model/jobs/job-choices'
import type { JobCategoryOption, JobFacets, JobFilterOption } from '@/web/model/jobs/job-facets'
import { jobIndustries } from '@/web/model/jobs/job-industries'
import {
  ApplyType,
  applyTypeLabels,
  CompanyTag,
  companyTagLabels,
  EducationLevel,
  ExperienceLevel,
  experienceLabels,
  normalizeHongKongCity,
  RecruitType,
  recruitTypeLabels,
} from '@/web/model/jobs/job-vocabulary'
import { textOfEducation, textOfOverseas } from './filter-chips'

const uncounted = (values: readonly string[], labelOf = (value: string) => value) =>
  values.map((value): JobFilterOption => ({ value, label: labelOf(value), count: null }))

const types = uncounted(RecruitType.options, (type) => recruitTypeLabels[type as RecruitType])
const education = uncounted(EducationLevel.options, textOfEducation)
const tags = uncounted(CompanyTag.options, (tag) => companyTagLabels[tag as CompanyTag])
const ways = uncounted(
  ApplyType.exclude(['qr']).options,
  (way) => applyTypeLabels[way as ApplyType],
)
const experience = uncounted(
  ExperienceLevel.options,
  (level) => experienceLabels[level as ExperienceLevel],
)

/** What the server has counted, else what there always is. */
const counted = <Option extends JobFilterOption>(
  options: readonly Option[] | undefined,
  otherwise: readonly Option[],
): readonly Option[] => (options?.length ? options : otherwise)

export function filterChoices(facets: JobFacets | null, year: number) {
  const overseasCount = (value: string) =>
    facets?.overseasStudents.find((option) => option.value === value)?.count ?? null
  const cities = counted(facets?.city, uncounted(popularCities))
  return {
    types,
    education,
    tags,
    ways,
    categories: counted<JobCategoryOption>(facets?.category, uncounted(positionCategories)),
    cities: cities.map((city) => ({ ...city, label: normalizeHongKongCity(city.label) })),
    industries: counted(facets?.industries, uncounted(jobIndustries)),
    majors: facets?.majorClasses ?? [],
    experience: counted(facets?.experience, experience),
    years: counted(
      facets?.graduationYears,
      uncounted([String(year), String(year + 1)], (one) => `${one} 届`),
    ),
    overseas: ['true', 'false'].map((value) => ({
      value,
      label: `${textOfOverseas(value)}海外毕业生`,
      count: overseasCount(value),
    })),
  }
}
