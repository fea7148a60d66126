import { z } from 'zod'
import { asItCame } from '@/web/model/field-types'
import type { JobPreferences } from './job-preferences'
import { CompanyTag, RecruitType } from './job-vocabulary'

const texts = z.array(z.string()).default([])
const pay = z.number().nullable().catch(null)

/**
 * Where a profile's owner looks for work, as a server tells it. Words of another version stay as they
 * came, for their user to see.
 */
export const ToldPreferences = z.object({
  positions: texts,
  cities: texts,
  recruitTypes: z.array(asItCame(RecruitType)).default([]),
  companyTags: z.array(asItCame(CompanyTag)).default([]),
  salaryMinK: pay,
  salaryMaxK: pay,
  note: z.string().catch(''),
}) satisfies z.ZodType<JobPreferences>
