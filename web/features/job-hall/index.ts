import { pagePart } from '@/web/ui/page/page-part'

export { isAppliedFor } from './applying/application-records'
export { jobLinkQueries } from './job-hall-query'
export { jobHallReturnPath } from './job-hall-return'
export { trackRecommendationEvent } from './recommendation-events'

export const JobCard = pagePart(() => import('./cards/JobCard.vue'))
