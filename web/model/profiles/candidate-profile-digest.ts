import { z } from 'zod'
import { YesNo } from '@/web/model/field-types'

const required = (maxLength: number) => z.string().trim().max(maxLength)
const text = (maxLength: number) => required(maxLength).optional()
const textOrList = (maxLength: number) =>
  z.union([required(maxLength), z.array(required(100)).max(50)]).optional()

/** As much of a profile as a recommendation needs. */
export const CandidateProfileDigest = z.object({
  basic_info: z.object({ current_residence: text(30) }).optional(),
  education_background: z
    .array(
      z.object({
        school: text(60),
        education_level: text(20),
        degree: text(30),
        major: text(60),
        start_time: text(20),
        end_time: text(20),
      }),
    )
    .max(10)
    .default([]),
  work_experience: z
    .array(
      z.object({
        company: text(100),
        position: text(60),
        start_time: text(20),
        end_time: text(20),
        experience_type: z.enum(['internship', 'employment', 'other']).optional(),
        job_description: text(2000),
      }),
    )
    .max(20)
    .default([]),
  project_experience: z
    .array(
      z.object({
        project_name: text(100),
        role: text(60),
        start_time: text(20),
        end_time: text(20),
        project_description: text(2000),
      }),
    )
    .max(20)
    .default([]),
  research_experience: z
    .array(z.object({ project_name: text(100), research_direction: text(200) }))
    .max(10)
    .default([]),
  skills: z
    .object({
      computer_skills: textOrList(500),
      other_skills: textOrList(500),
      languages: textOrList(200),
    })
    .optional(),
  language_proficiency: z
    .array(
      z.object({
        language: required(20),
        level: text(30),
        certificate_name: text(60),
        score: text(20),
      }),
    )
    .max(10)
    .optional(),
  certificates: z
    .array(z.object({ certificate_name: required(100) }))
    .max(30)
    .optional(),
  application_preferences: z
    .object({
      early_internship: YesNo.optional(),
      internship_days_per_week: text(20),
      internship_duration_months: text(20),
      earliest_internship_date: text(30),
    })
    .optional(),
  self_evaluation: z.object({ content: text(1000) }).optional(),
})
export type CandidateProfileDigest = z.infer<typeof CandidateProfileDigest>
