import { apiOf } from '@/web/core/api/calls'
import { useUserStore } from '@/web/core/session/user-store'
import { jobCalls } from '@/web/model/calls/jobs'
import type { JobFitRequest } from '@/web/model/jobs/job-fit'
import type { CompanyListQuery, JobListQuery } from '@/web/model/jobs/job-query'
import type { ApplyType } from '@/web/model/jobs/job-vocabulary'

const api = apiOf(jobCalls)

/** Guests have paths of their own; who asks is settled anew for each call. */
const isGuest = () => !useUserStore().isLoggedIn

export const listJobs = (query: Partial<JobListQuery>, signal?: AbortSignal) =>
  (isGuest() ? api.searchAsGuest : api.search)({ query }, { signal })

export const listJobCompanies = (query: Partial<CompanyListQuery>, signal?: AbortSignal) =>
  (isGuest() ? api.companiesAsGuest : api.companies)({ query }, { signal })

/** What the hall can be filtered by; counted for one way of applying when it is given. */
export const getJobFacets = (applyType?: ApplyType) =>
  (isGuest() ? api.facetsAsGuest : api.facets)({ query: { applyType } })

export const getJobDetail = (id: number, signal?: AbortSignal) =>
  (isGuest() ? api.readAsGuest : api.read)({ id }, { signal })

/** As everybody may see it, whoever is signed in. */
export const getPublicJob = (id: number) => api.readAsGuest({ id })

export interface RecommendationRequest {
  profileId: number
  /** Other jobs than before. */
  refresh?: boolean
  /** The run whose jobs are not wanted again; counts only with `refresh`. */
  baseRunId?: string
}

/** Silent: other ways to jobs stand beside them. */
export function fetchRecommendations(
  { profileId, refresh, baseRunId }: RecommendationRequest,
  signal?: AbortSignal,
) {
  const again = refresh ? { refresh: '1' as const, baseRunId } : {}
  return api.recommend({ query: { profileId, ...again } }, { signal, silent: true })
}

/** Why jobs fit a profile. Silent: nobody waits for it. */
export const analyzeJobMatch = (body: JobFitRequest, signal?: AbortSignal) =>
  api.explainFit({ body }, { signal, silent: true })
