import { z } from 'zod'
import { CountInt } from '@/web/model/field-types'

/** One choice of a filter. */
export const JobFilterOption = z.object({
  value: z.string(),
  label: z.string(),
  /** Open jobs of this kind, whatever else is chosen; null when nobody counted. */
  count: CountInt.nullable(),
})
export type JobFilterOption = z.infer<typeof JobFilterOption>

/** A category, a subcategory or a position: the tree has three levels. */
export const JobCategoryOption = JobFilterOption.extend({
  get children() {
    return z.array(JobCategoryOption).optional()
  },
})
export type JobCategoryOption = z.infer<typeof JobCategoryOption>

/** What the job hall can be filtered by, as its jobs stand. */
export const JobFacets = z.object({
  city: z.array(JobFilterOption),
  category: z.array(JobCategoryOption),
  experience: z.array(JobFilterOption),
  graduationYears: z.array(JobFilterOption),
  industries: z.array(JobFilterOption),
  majorClasses: z.array(JobFilterOption),
  overseasStudents: z.array(JobFilterOption),
})
export type JobFacets = z.infer<typeof JobFacets>

export const JobCompanyPage = z.object({
  items: z.array(JobFilterOption),
  total: CountInt,
})
export type JobCompanyPage = z.infer<typeof JobCompanyPage>
