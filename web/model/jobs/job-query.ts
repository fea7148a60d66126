import { z } from 'zod'
import { DateText, QueryPositiveInt, queryPositiveInt, UuidText } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'
import { jobFilterQueryFields, repeatedText, splitCommaList, YearsOfWork } from './job-filters'
import { ApplyType, CompanyTag, EducationLevel, PostedWithin, RecruitType } from './job-vocabulary'

/** One employer's own campus source, searched apart from all others. */
export const dedicatedJobSourceId = 'tarvo-campus-2027'

const text = (maxLength: number) => z.string().trim().max(maxLength).optional()
const upTo = (maxLength: number) => z.string().max(maxLength, { abort: true })

/** Comma-separated words of a vocabulary, without blanks between them. */
function wordsText(field: z.ZodString, words: z.ZodEnum, message: string, maxWords = Infinity) {
  return field
    .refine((value) => {
      const pieces = value.split(',')
      return pieces.length <= maxWords && pieces.every((piece) => words.safeParse(piece).success)
    }, message)
    .optional()
}

function isCityList(value: string): boolean {
  const cities = splitCommaList(value)
  return cities.length <= 5 && cities.every((city) => city.length >= 1 && city.length <= 30)
}

const PositionNames = z.array(z.string().trim().min(1).max(30)).max(5)

const postedRange = {
  postedWithin: PostedWithin.optional(),
  postedFrom: DateText.optional(),
  postedTo: DateText.optional(),
}
type PostedRange = z.infer<z.ZodObject<typeof postedRange>>

export const isReversedRange = (from?: string, to?: string) => !!from && !!to && from > to
export const hasTwoRanges = (range: PostedRange) =>
  !!range.postedWithin && !!(range.postedFrom || range.postedTo)

const postedRangeRules = joinedRules<PostedRange>((query, fail) => {
  if (isReversedRange(query.postedFrom, query.postedTo)) {
    fail('postedTo', '开始日期不能晚于结束日期')
  }
  if (hasTwoRanges(query)) fail('postedWithin', '快捷范围和自定义日期不能同时使用')
})

export const JobListQueryFields = z.object({
  ...jobFilterQueryFields,
  /** Absent for a public visitor: no default profile is read then. */
  profileId: QueryPositiveInt.optional(),
  /** Words that must all occur in title, body or company. */
  q: text(100),
  city: z
    .string()
    .trim()
    .max(200, { abort: true })
    .refine(isCityList, '最多选择 5 个城市')
    .optional(),
  province: text(30),
  /** The exact name; `companyKeyword` is a part of one. */
  company: text(60),
  companies: repeatedText(20, 200),
  companyKeyword: text(60),
  sourceId: z.literal(dedicatedJobSourceId).optional(),
  companyTags: wordsText(upTo(200), CompanyTag, '企业标签无效'),
  ...postedRange,
  /** Added or changed within the range, in Beijing time. */
  updatedWithin: PostedWithin.optional(),
  recruitType: wordsText(z.string(), RecruitType, '招聘类型无效', 3),
  positions: z
    .preprocess(
      (value) => (typeof value === 'string' ? splitCommaList(value) : value),
      PositionNames,
    )
    .optional(),
  /** Older word for `category`, still understood. */
  family: text(10),
  category: text(32),
  subcategory: text(32),
  categoryL3: text(32),
  /** Paths such as 技术>测试, in place of the three levels above. */
  categoryPaths: repeatedText(10, 100),
  /** Jobs that ask for no more than one of these levels. */
  education: wordsText(upTo(100), EducationLevel, '学历无效'),
  applyType: wordsText(upTo(40), ApplyType, '投递方式无效'),
  /** Jobs that ask for no more. */
  maxYears: YearsOfWork.optional(),
  /** `match` is by newest posting when there is no profile. */
  sort: z.enum(['relevance', 'recent', 'match']).optional(),
  /** `soft` filters by the recruit types and cities of the profile, whatever the order. */
  profile: z.enum(['soft', 'off']).optional(),
  matchOrder: z.literal('score').optional(),
  /** A refresh takes a new one, the next page keeps it. */
  matchSession: UuidText.optional(),
  page: QueryPositiveInt.default(1),
  size: queryPositiveInt(100).default(20),
})

export const jobListQuerySchema = JobListQueryFields.superRefine(postedRangeRules)
export type JobListQuery = z.infer<typeof jobListQuerySchema>

export const companyListQuerySchema = z
  .object({
    q: text(60),
    page: QueryPositiveInt.default(1),
    size: queryPositiveInt(50).default(30),
    /** Only the jobs posted in the range count. */
    ...postedRange,
  })
  .superRefine(postedRangeRules)
export type CompanyListQuery = z.infer<typeof companyListQuerySchema>
