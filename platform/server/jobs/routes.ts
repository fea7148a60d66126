import { createHash } from 'node:crypto'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { jobHallFilterCalls } from '@/web/model/calls/job-hall-filters'
import { jobCalls } from '@/web/model/calls/jobs'
import type { HallJob, HallJobDetail } from '@/web/model/jobs/hall-job'
import type { CompanyListQuery, JobListQuery } from '@/web/model/jobs/job-query'
import { candidateOf } from './candidate'
import { createFacetCounter } from './facets'
import { fitOf } from './fit'
import { createRecommendations } from './recommendations'
import { type FoundJobs, searchCompanies, searchJobs } from './search'

/** Reading a profile against a job takes a moment, several jobs one after the other. */
const FIRST_REASON = 1_500
const NEXT_REASON = 400

/** The same for all pages of a list. */
function runIdOf(uid: number, query: JobListQuery): string {
  const asked = JSON.stringify([uid, { ...query, page: 0, size: 0 }])
  return `hall-${createHash('sha256').update(asked).digest('hex').slice(0, 24)}`
}

const pageOf = ({ jobs, ...totals }: FoundJobs, { page, size }: JobListQuery) => ({
  ...totals,
  items: jobs.slice((page - 1) * size, page * size),
})

export const jobRoutes = resource(jobCalls, (parts) => {
  const { clock, store } = parts
  const { jobs } = parts.state
  const recommendations = createRecommendations(parts)
  const countFacets = createFacetCounter()
  /** When it is known why a job fits, by profile and job. */
  const explainedAt = new Map<string, number>()

  const keyOf = (profileId: number, { id }: HallJob) => `${profileId}:${id}`
  const isExplained = (profileId: number, job: HallJob) =>
    (explainedAt.get(keyOf(profileId, job)) ?? Infinity) <= clock.passed()

  function read({ id }: { id: string }): HallJobDetail {
    const job = jobs.get(Number(id))
    if (!job) throw new Refusal(404, '岗位不存在或已下架')
    return job
  }
  function companies({ query }: { query: CompanyListQuery }) {
    const found = searchCompanies(jobs.values(), query, clock.now())
    const start = (query.page - 1) * query.size
    const items = found.slice(start, start + query.size)
    return {
      items: items.map(([name, count]) => ({ value: name, label: name, count })),
      total: found.length,
    }
  }

  return {
    search({ uid, query }) {
      const { profileId } = query
      const candidate = profileId
        ? candidateOf(store.profiles.own(uid, profileId), clock.now())
        : undefined
      const page = pageOf(searchJobs(jobs.values(), query, clock.now(), candidate), query)
      // The score comes at once, its reasons have to be asked for.
      const items = page.items.map((job) =>
        !profileId || !job.match || isExplained(profileId, job)
          ? job
          : { ...job, match: { ...job.match, reason: '', gap: '' } },
      )
      return { ...page, items, runId: runIdOf(uid, query) }
    },
    searchAsGuest: ({ query }) => pageOf(searchJobs(jobs.values(), query, clock.now()), query),
    read,
    readAsGuest: read,
    companies,
    companiesAsGuest: companies,
    facets: ({ query }) => countFacets(jobs.values(), query.applyType),
    facetsAsGuest: ({ query }) => countFacets(jobs.values(), query.applyType),
    explainFit({ uid, body: { profileId, jobIds } }) {
      const candidate = candidateOf(store.profiles.own(uid, profileId), clock.now())
      const asked = candidate ? jobIds.flatMap((id) => jobs.get(id) ?? []) : []
      asked.forEach((job, place) => {
        const key = keyOf(profileId, job)
        const readyAt = clock.passed() + FIRST_REASON + place * NEXT_REASON
        if (!explainedAt.has(key)) explainedAt.set(key, readyAt)
      })
      const ready = asked.filter((job) => isExplained(profileId, job))
      return {
        items: candidate ? ready.map((job) => ({ ...fitOf(job, candidate), id: job.id })) : [],
        pending: asked.filter((job) => !ready.includes(job)).map(({ id }) => id),
      }
    },
    recommend: ({ uid, query: { profileId, refresh, baseRunId } }) =>
      recommendations.recommend({ uid, profileId, baseRunId, isRefresh: refresh === '1' }),
    reportRecommendation: ({ uid, body }) => recommendations.report(uid, body),
  }
})

export const jobHallFilterRoutes = resource(jobHallFilterCalls, ({ store: { profiles } }) => ({
  read: ({ uid, id }) => profiles.own(uid, id).jobFilters,
  save: ({ uid, id, body }) => void profiles.change(profiles.own(uid, id), { jobFilters: body }),
}))
