import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'
import { CompanyTag, RecruitType } from '@/web/model/jobs/job-vocabulary'
import { CandidateProfileDigest } from '@/web/model/profiles/candidate-profile-digest'
import { joinedRules } from '@/web/model/record-rules'
import { OpenJobHardFilters } from './open-job-api'

const names = (maxLength: number) =>
  z.array(z.string().trim().min(1).max(maxLength)).max(5).default([])
/** A month's pay in thousands of yuan. */
const SalaryK = z.number().int().min(0).max(500).nullable().default(null)

const OpenPreferences = z.strictObject({
  positions: names(30),
  cities: names(20),
  recruit_types: z.array(RecruitType).max(3).default([]),
  company_tags: z.array(CompanyTag).max(CompanyTag.options.length).default([]),
  salary_min_k: SalaryK,
  salary_max_k: SalaryK,
  note: z.string().trim().max(300).default(''),
})

export const OpenRecommendationRequest = z
  .strictObject({
    /** Every source of candidates keeps to these. */
    filters: OpenJobHardFilters.optional(),
    candidate: z
      .object({
        profile: CandidateProfileDigest.nullish(),
        resume_text: z.string().trim().min(1).max(20_000).nullish(),
      })
      .default({}),
    preferences: OpenPreferences.prefault({}),
    exclude_job_ids: z.array(PositiveInt).max(2000).default([]),
    limit: z.number().int().min(1).max(50).default(20),
    include_reasons: z.boolean().default(false),
  })
  .superRefine(
    joinedRules(({ preferences: { salary_min_k: min, salary_max_k: max } }, fail) => {
      if (min !== null && max !== null && min > max) {
        fail(['preferences', 'salary_max_k'], '薪资下限不能高于上限')
      }
    }),
  )
export type OpenRecommendationRequest = z.infer<typeof OpenRecommendationRequest>
