import { z } from 'zod'
import { hasTwoRanges, isReversedRange, JobListQueryFields } from './job-query'

/** The filters that the job hall saves and restores. */
export const jobHallFiltersSchema = z
  .object({
    filters: JobListQueryFields.pick({
      experience: true,
      graduationYears: true,
      majors: true,
      industries: true,
      overseasStudents: true,
      q: true,
      city: true,
      recruitType: true,
      sourceId: true,
      category: true,
      subcategory: true,
      categoryL3: true,
      positions: true,
      education: true,
      companyTags: true,
      postedWithin: true,
      postedFrom: true,
      postedTo: true,
      updatedWithin: true,
      applyType: true,
      companies: true,
    }),
    sort: z.enum(['auto', 'top_match', 'recent']).default('auto'),
  })
  .superRefine(({ filters }, check) => {
    if (check.issues.length > 0) return
    if (isReversedRange(filters.postedFrom, filters.postedTo)) {
      check.addIssue('开始日期不能晚于结束日期')
    }
    if (hasTwoRanges(filters)) check.addIssue('快捷范围与日期不能同时使用')
  })
export type JobHallFilters = z.infer<typeof jobHallFiltersSchema>
