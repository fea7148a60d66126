import { defineAsyncComponent } from 'vue'

export { isAppliedFor } from './applying/application-records'
export { jobLinkQueries } from './job-hall-query'
export { jobHallReturnPath } from './job-hall-return'
export { trackRecommendationEvent } from './recommendation-events'

export const JobCard = defineAsyncComponent(() => import('./cards/JobCard.vue'))
