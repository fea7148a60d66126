export {
  analyzeJobMatch,
  fetchRecommendations,
  getJobDetail,
  getJobFacets,
  getPublicJob,
  listJobCompanies,
  listJobs,
} from './job-api'
export {
  type AttributionMap,
  mergeRecommendationAttributions,
  readRecommendationAttribution,
  recommendationAttributionQuery,
} from './recommendation-attribution'
export { useEmailApplyJump } from './use-email-apply-jump'
