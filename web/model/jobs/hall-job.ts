import { z } from 'zod'
import { CountInt, PositiveInt } from '@/web/model/field-types'

export const JobDeadline = z.object({
  /** dated, until_filled, long_term, rolling or relative */
  policy: z.string(),
  /** Only a dated one has it. */
  deadline: z.string().nullish(),
})
export type JobDeadline = z.infer<typeof JobDeadline>

/** How well a job fits the current profile. */
export const JobMatch = z.object({
  score: z.number().min(0).max(100),
  /** Both come after the list: empty until then. */
  reason: z.string().default(''),
  gap: z.string().default(''),
})
export type JobMatch = z.infer<typeof JobMatch>

/** From this score on a job is in a direction that suits its reader. */
export const FITTING_SCORE = 45

/**
 * A job as the lists of the job hall hold it. Its words (kind of recruiting, education, tags, …)
 * are those of job-vocabulary.ts, but only shown: a new one must not empty a list.
 */
export const HallJob = z.object({
  id: PositiveInt,
  title: z.string(),
  company: z.string(),
  /** Shown in place of `company`. */
  brand: z.string().nullish(),
  companyLogoUrl: z.string().nullable(),
  companyTags: z.array(z.string()),
  cities: z.array(z.string()),
  recruitType: z.string().nullable(),
  educationMin: z.string().nullable(),
  experienceLevel: z.string(),
  experienceRequirement: z.string().nullable(),
  yearsMin: z.number().nullable(),
  yearsMax: z.number().nullable(),
  category: z.string().nullable(),
  subcategory: z.string().nullable(),
  categoryL3: z.string().nullable(),
  graduationYears: z.array(z.number().int()),
  graduationRequirement: z.string().nullable(),
  majorRequirement: z.string().nullable(),
  major: z.array(z.string()),
  majorStatus: z.string(),
  /** Null when the job does not say. */
  overseasStudents: z.boolean().nullable(),
  acceptsFreshGrad: z.boolean().nullable(),
  industries: z.array(z.string()),
  /** In yuan a month. */
  salaryMin: z.number().nullable(),
  salaryMax: z.number().nullable(),
  applyTypes: z.array(z.string()),
  applyEmails: z.array(z.string()),
  /** Anything but `open` means taken down. */
  status: z.string(),
  deadline: JobDeadline.nullable(),
  // Times as their sources write them, some without an offset: those are in UTC.
  postedAt: z.string().nullable(),
  firstSeenAt: z.string().nullable(),
  lastSeenAt: z.string().nullable(),
  sourceId: z.string(),
  url: z.string(),
  /** A short excerpt of the description, which the lists do not hold. */
  snippet: z.string().nullish(),
  skills: z.array(z.string()),
  match: JobMatch.optional(),
})
export type HallJob = z.infer<typeof HallJob>

export const HallJobDetail = HallJob.extend({
  /** As the source names them. */
  rawFields: z.record(z.string(), z.unknown()),
  /** May hold HTML. */
  description: z.string(),
  /** The employer's rule for the subject of an application by e-mail. */
  emailSubjectRule: z.string().nullable(),
  applyNote: z.string().nullable(),
})
export type HallJobDetail = z.infer<typeof HallJobDetail>

export const HallJobPage = z.object({
  items: z.array(HallJob),
  total: CountInt,
  rankedTotal: CountInt.optional(),
  /** What had to be loosened to fill the list. */
  notice: z.string().optional(),
  profileFilter: z.unknown().optional(),
  /** The recommendation run that a signed-in list belongs to. */
  runId: z.string().optional(),
})
export type HallJobPage = z.infer<typeof HallJobPage>

export const JobRecommendations = z.object({
  runId: z.string(),
  items: z.array(HallJob),
  /** What had to be loosened to find them. */
  notice: z.string().optional(),
  status: z.enum(['generating', 'ready']),
})
export type JobRecommendations = z.infer<typeof JobRecommendations>
