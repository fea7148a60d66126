import { dedicatedJobSourceId, type JobListQuery } from '@/web/model/jobs/job-query'
import type { HallSort } from './hall-state'
import type { HallFilters } from './job-hall-query'

export const PAGE_SIZE = 20

export interface ListRequest {
  page: number
  filters: HallFilters
  sort: HallSort
  matchSession: string
  /** None for guests. */
  profileId: number | null
}

/** Without a profile nothing can be matched: the newest come first then, or what a search finds. */
export function jobListSortParams(sort: HallSort, keyword: string, profileId: number | null) {
  if (sort === 'recent' || (!keyword && profileId === null)) return { sort: 'recent' } as const
  return {
    sort: keyword ? 'relevance' : 'match',
    ...(profileId !== null && { matchOrder: 'score' }),
  } as const
}

/** The server's names and forms of the filters; those that are not set are left out. */
export function buildListRequest({ page, filters, sort, matchSession, profileId }: ListRequest) {
  const { positions, companies, sourceId, applyType, ...texts } = filters
  const order = jobListSortParams(sort, filters.q, profileId)
  const request = {
    page,
    size: PAGE_SIZE,
    ...(profileId !== null && { profileId }),
    ...order,
    profile: 'off',
    ...(order.sort === 'match' && { matchSession }),
    ...Object.fromEntries(Object.entries(texts).filter(([, text]) => text !== '')),
    ...(positions && { positions: positions.split(',') }),
    ...(companies.length > 0 && { companies: [...companies] }),
    ...(sourceId === dedicatedJobSourceId && { sourceId }),
    // The hall has no way to apply by a picture.
    applyType: applyType || 'website,email',
  }
  // Each filter holds only words of its vocabulary: job-hall-query.ts has seen to it.
  return request as Partial<JobListQuery>
}

/** Behind the ranked jobs there is no order, so the pages end with them. */
export const pageableJobCount = (total: number, rankedTotal?: number | null): number =>
  rankedTotal != null && rankedTotal >= 0 && rankedTotal < total ? rankedTotal : total
