import { HallJobDetail, HallJobPage, JobRecommendations } from '@/web/model/hall-job'
import { jobListQuerySchema } from '@/web/model/job-query'
import { RecommendationEvent } from '@/web/model/recommendation'
import type { CallTable } from './call'

export const jobCalls = {
  search: { method: 'GET', path: '/job-hall/jobs', query: jobListQuerySchema, result: HallJobPage },
  read: { method: 'GET', path: '/job-hall/jobs/:id', result: HallJobDetail },
  searchAsGuest: {
    method: 'GET',
    path: '/job-hall/public/jobs',
    open: true,
    query: jobListQuerySchema,
    result: HallJobPage,
  },
  readAsGuest: {
    method: 'GET',
    path: '/job-hall/public/jobs/:id',
    open: true,
    result: HallJobDetail,
  },
  recommend: { method: 'GET', path: '/job-hall/recommendations', result: JobRecommendations },
  reportRecommendation: {
    method: 'POST',
    path: '/job-hall/recommendations/events',
    body: RecommendationEvent,
  },
} satisfies CallTable
