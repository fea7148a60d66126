import type { HallJob } from '@/web/model/jobs/hall-job'
import type { JobCategoryOption, JobFacets, JobFilterOption } from '@/web/model/jobs/job-facets'
import { JOB_MAJOR_CLASSES } from '@/web/model/jobs/job-major-classes'
import { type ApplyType, ExperienceLevel, experienceLabels } from '@/web/model/jobs/job-vocabulary'

type Value = string | number | null | undefined

/** Each value with its number of jobs, the most frequent first. */
function count(jobs: readonly HallJob[], valuesOf: (job: HallJob) => Value[]): JobFilterOption[] {
  const counts = new Map<string, number>()
  for (const job of jobs) {
    for (const value of valuesOf(job)) {
      if (value) counts.set(String(value), (counts.get(String(value)) ?? 0) + 1)
    }
  }
  return [...counts]
    .toSorted(([, a], [, b]) => b - a)
    .map(([value, found]) => ({ value, label: value, count: found }))
}

type Level = 'category' | 'subcategory' | 'categoryL3'

function categoryTree(
  jobs: readonly HallJob[],
  [level, ...below]: readonly Level[],
): JobCategoryOption[] {
  if (!level) return []
  return count(jobs, (job) => [job[level]]).map((option) => {
    const inside = jobs.filter((job) => job[level] === option.value)
    return { ...option, ...(below.length > 0 && { children: categoryTree(inside, below) }) }
  })
}

function facetsOf(jobs: readonly HallJob[]): JobFacets {
  const levels = new Map(
    count(jobs, ({ experienceLevel }) => [experienceLevel]).map((one) => [one.value, one]),
  )
  return {
    city: count(jobs, ({ cities }) => cities),
    category: categoryTree(jobs, ['category', 'subcategory', 'categoryL3']),
    experience: ExperienceLevel.options.flatMap((level) => {
      const option = levels.get(level)
      return option ? { ...option, label: experienceLabels[level] } : []
    }),
    graduationYears: count(jobs, ({ graduationYears }) => graduationYears)
      .toSorted((a, b) => Number(a.value) - Number(b.value))
      .map((option) => ({ ...option, label: `${option.value} 届` })),
    industries: count(jobs, ({ industries }) => industries),
    majorClasses: count(jobs, ({ major }) => major.filter((one) => JOB_MAJOR_CLASSES.has(one))),
    overseasStudents: count(jobs, ({ overseasStudents }) => [overseasStudents?.toString()]),
  }
}

/** Counts again only after a job has changed. */
export function createFacetCounter() {
  const counted = new Map<ApplyType | undefined, { of: readonly HallJob[]; facets: JobFacets }>()

  return (jobs: readonly HallJob[], applyType?: ApplyType): JobFacets => {
    const known = counted.get(applyType)
    if (known?.of === jobs) return known.facets
    const ways = applyType ? [applyType] : ['website', 'email']
    const open = jobs.filter(({ applyTypes }) => applyTypes.some((way) => ways.includes(way)))
    const facets = facetsOf(open)
    counted.set(applyType, { of: jobs, facets })
    return facets
  }
}
