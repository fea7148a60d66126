export {
  analyzeJobMatch,
  fetchRecommendations,
  getJobDetail,
  getJobFacets,
  getPublicJob,
  listJobCompanies,
  listJobs,
} from './job-api'
export { jobLinkQueries } from './job-hall-query'
export { jobHallReturnPath } from './job-hall-return'
export {
  mergeRecommendationAttributions,
  readRecommendationAttribution,
  recommendationAttributionQuery,
} from './recommendation-attribution'
export { trackRecommendationEvent } from './recommendation-events'
export { useEmailApplyJump } from './use-email-apply-jump'
