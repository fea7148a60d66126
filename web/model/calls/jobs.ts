import { z } from 'zod'
import { QueryPositiveInt } from '@/web/model/field-types'
import { HallJobDetail, HallJobPage, JobRecommendations } from '@/web/model/jobs/hall-job'
import { JobCompanyPage, JobFacets } from '@/web/model/jobs/job-facets'
import { JobFitBatch, JobFitRequest } from '@/web/model/jobs/job-fit'
import { companyListQuerySchema, jobListQuerySchema } from '@/web/model/jobs/job-query'
import { ApplyType } from '@/web/model/jobs/job-vocabulary'
import { RecommendationEvent } from '@/web/model/jobs/recommendation'
import type { CallTable } from './call'

// Signed in or not, a visitor asks the same, at addresses of their own.
const search = {
  method: 'GET',
  query: jobListQuerySchema,
  result: HallJobPage,
  patience: 30_000,
} as const
const companies = {
  method: 'GET',
  query: companyListQuerySchema,
  result: JobCompanyPage,
} as const
/** Counts only the jobs that can be applied for in the given way. */
const facets = {
  method: 'GET',
  query: z.object({ applyType: ApplyType.optional() }),
  result: JobFacets,
} as const
const read = { method: 'GET', result: HallJobDetail, patience: 30_000 } as const

const RecommendationQuery = z.object({
  /** The current one when not said. */
  profileId: QueryPositiveInt.optional(),
  /** Asks for other jobs than those of the base run. */
  refresh: z.literal('1').optional(),
  baseRunId: z.string().max(40).optional(),
})

export const jobCalls = {
  search: { ...search, path: '/job-hall/jobs' },
  read: { ...read, path: '/job-hall/jobs/:id' },
  companies: { ...companies, path: '/job-hall/companies' },
  facets: { ...facets, path: '/job-hall/facets' },
  searchAsGuest: { ...search, path: '/job-hall/public/jobs', open: true },
  readAsGuest: { ...read, path: '/job-hall/public/jobs/:id', open: true },
  companiesAsGuest: { ...companies, path: '/job-hall/public/companies', open: true },
  facetsAsGuest: { ...facets, path: '/job-hall/public/facets', open: true },
  recommend: {
    method: 'GET',
    path: '/job-hall/recommendations',
    query: RecommendationQuery,
    result: JobRecommendations,
    patience: 45_000,
  },
  /** Why jobs fit a profile. Those that are `pending` have to be asked for again. */
  explainFit: {
    method: 'POST',
    path: '/job-hall/jobs/analysis',
    body: JobFitRequest,
    result: JobFitBatch,
    patience: 130_000,
  },
  reportRecommendation: {
    method: 'POST',
    path: '/job-hall/recommendations/events',
    body: RecommendationEvent,
  },
} satisfies CallTable
