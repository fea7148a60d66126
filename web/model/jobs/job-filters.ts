import { z } from 'zod'
import { numberText } from '@/web/model/field-types'
import { jobIndustries } from './job-industries'
import { ExperienceLevel } from './job-vocabulary'

export const JobIndustry = z.enum(jobIndustries)
export const GraduationYear = z.number().int().min(2000).max(2100)
export const MajorName = z.string().trim().min(1).max(100)
/** A candidate's years of work in a query. */
export const YearsOfWork = numberText(z.number().int().min(0).max(30))

export const JobFilterPatch = z.object({
  experience: z.array(ExperienceLevel).max(7).optional(),
  graduationYears: z.array(GraduationYear).max(10).optional(),
  majors: z.array(MajorName).max(20).optional(),
  industries: z.array(JobIndustry).max(20).optional(),
  overseasStudents: z.boolean().optional(),
})
export type JobFilterPatch = z.infer<typeof JobFilterPatch>

/** The pieces of a list that a query carries as one text. */
export const splitCommaList = (text: string) => text.split(',').map((piece) => piece.trim())

/** A list sent as comma-separated text, and kept so. An empty text is no list. */
export function commaListField(item: z.ZodType, maxItems: number, maxLength: number) {
  return z
    .string()
    .trim()
    .max(maxLength, { abort: true })
    .refine((text) => {
      const pieces = splitCommaList(text)
      return pieces.length <= maxItems && pieces.every((piece) => item.safeParse(piece).success)
    }, '筛选值无效')
}

/** A parameter that may stand once or several times in the address. */
export function repeatedText(maxItems: number, maxLength: number) {
  const items = z.array(z.string().trim().min(1).max(maxLength)).max(maxItems)
  return z.preprocess((value) => (typeof value === 'string' ? [value] : value), items).optional()
}

const YearText = z
  .string()
  .regex(/^\d{4}$/)
  .refine((year) => GraduationYear.safeParse(Number(year)).success)

/** Filters that every query for jobs understands. */
export const jobFilterQueryFields = {
  /** `unlimited` and `unknown` are brackets of their own, implied by no other. */
  experience: commaListField(ExperienceLevel, 7, 100).optional(),
  /** Leaves out jobs that name no cohort. */
  graduationYears: commaListField(YearText, 10, 60).optional(),
  /** Majors or major classes. Keeps jobs that welcome any major, not those that say nothing. */
  majors: commaListField(MajorName, 20, 2020).optional(),
  industries: commaListField(JobIndustry, 20, 2000).optional(),
  /** A job that says nothing matches neither value. */
  overseasStudents: z.enum(['true', 'false']).optional(),
}
