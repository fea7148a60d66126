import { defineAsyncComponent } from 'vue'

export { demoAnswers, demoCandidate, demoJob, demoResumeFile } from './demo-records'
export { useSideWords } from './side-words'

/** Each is fetched when the demonstration comes to it. */
export const sitePages = {
  SiteHome: defineAsyncComponent(() => import('./SiteHome.vue')),
  SiteLogin: defineAsyncComponent(() => import('./SiteLogin.vue')),
  SiteUpload: defineAsyncComponent(() => import('./SiteUpload.vue')),
  SiteForm: defineAsyncComponent(() => import('./SiteForm.vue')),
  SiteInfoMissing: defineAsyncComponent(() => import('./SiteInfoMissing.vue')),
  SiteReview: defineAsyncComponent(() => import('./SiteReview.vue')),
  SiteSuccess: defineAsyncComponent(() => import('./SiteSuccess.vue')),
}
export type SitePageName = keyof typeof sitePages
