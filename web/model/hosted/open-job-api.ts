import { z } from 'zod'
import { DateText, numberText, PositiveInt, queryPositiveInt } from '@/web/model/field-types'
import {
  GraduationYear,
  JobIndustry,
  MajorName,
  repeatedText,
  splitCommaList,
  YearsOfWork,
} from '@/web/model/jobs/job-filters'
import { isReversedRange } from '@/web/model/jobs/job-query'
import {
  CompanyTag,
  EducationLevel,
  ExperienceLevel,
  MajorStatus,
  RecruitType,
} from '@/web/model/jobs/job-vocabulary'
import { joinedRules } from '@/web/model/record-rules'

const text = (maxLength: number) => z.string().trim().max(maxLength).optional()
const QueryPage = queryPositiveInt(500).default(1)

/** Outside clients repeat a parameter, join its values by commas, or both; gaps do not count. */
function openCommaList<Item extends z.ZodType>(item: Item, maxItems: number) {
  const pieces = (value: unknown) => {
    const items = typeof value === 'string' ? [value] : value
    if (!Array.isArray(items)) return items
    return items.flatMap((entry) => splitCommaList(String(entry))).filter((piece) => piece !== '')
  }
  return z.preprocess(pieces, z.array(item).max(maxItems)).optional()
}

export const OpenJobSearchQuery = z
  .strictObject({
    experience: openCommaList(ExperienceLevel, 7),
    /** Leaves out jobs that name no cohort. */
    graduation_years: openCommaList(numberText(GraduationYear), 10),
    /** Keeps jobs that welcome any major, not those that say nothing. */
    majors: openCommaList(MajorName, 20),
    industries: openCommaList(JobIndustry, 20),
    overseas_students: z.enum(['true', 'false']).optional(),
    /** Words that must all occur in title, body or company. */
    q: text(100),
    cities: openCommaList(z.string().max(30), 5),
    province: text(30),
    /** The exact name; `company_keyword` is a part of one. */
    company: text(60),
    company_keyword: text(60),
    company_tags: openCommaList(CompanyTag, CompanyTag.options.length),
    recruit_types: openCommaList(RecruitType, 3),
    /** Paths such as 技术>后端开发; a comma belongs to the path. */
    category_paths: repeatedText(10, 100),
    /** The candidate's education: jobs that ask for no more. */
    education: openCommaList(EducationLevel, EducationLevel.options.length),
    /** Jobs that ask for no more. */
    max_years: YearsOfWork.optional(),
    posted_from: DateText.optional(),
    posted_to: DateText.optional(),
    sort: z.enum(['relevance', 'recent']).optional(),
    page: QueryPage,
    size: queryPositiveInt(100).default(20),
  })
  .superRefine(
    joinedRules((query, fail) => {
      if (isReversedRange(query.posted_from, query.posted_to)) {
        fail('posted_to', '开始日期不能晚于结束日期')
      }
    }),
  )
export type OpenJobSearchQuery = z.infer<typeof OpenJobSearchQuery>

export const OpenJobBatchRequest = z.strictObject({
  ids: z.array(PositiveInt).min(1).max(50),
  include_description: z.boolean().default(false),
})
export type OpenJobBatchRequest = z.infer<typeof OpenJobBatchRequest>

export const OpenJobIdsRequest = z.strictObject({ ids: z.array(PositiveInt).min(1).max(200) })
export type OpenJobIdsRequest = z.infer<typeof OpenJobIdsRequest>

export const OpenCompanySearchQuery = z.strictObject({
  q: text(60),
  page: QueryPage,
  size: queryPositiveInt(50).default(30),
})
export type OpenCompanySearchQuery = z.infer<typeof OpenCompanySearchQuery>

export const OpenMonthQuery = z.strictObject({
  month: z
    .string()
    .regex(/^\d{4}-(0[1-9]|1[0-2])$/, '格式为 YYYY-MM')
    .optional(),
})
export type OpenMonthQuery = z.infer<typeof OpenMonthQuery>

export const OpenJobHardFilters = z.strictObject({
  experience: z.array(ExperienceLevel).max(7).optional(),
  graduation_years: z.array(GraduationYear).max(10).optional(),
  majors: z.array(MajorName).max(20).optional(),
  industries: z.array(JobIndustry).max(20).optional(),
  overseas_students: z.boolean().optional(),
})
export type OpenJobHardFilters = z.infer<typeof OpenJobHardFilters>

/** What a job asks of its applicants, as outside clients read it. */
export const OpenJobEligibility = z.object({
  majors: z.array(z.string()),
  graduation_years: z.array(z.number().int()),
  graduation_requirement: z.string().nullable(),
  major_requirement: z.string().nullable(),
  major_status: MajorStatus,
  overseas_students: z.boolean().nullable(),
  experience_level: ExperienceLevel,
  experience_requirement: z.string().nullable(),
  accepts_fresh_grad: z.boolean().nullable(),
  industries: z.array(z.string()),
})
export type OpenJobEligibility = z.infer<typeof OpenJobEligibility>
