import { defineAsyncComponent } from 'vue'

/** The page as a part of another one: onboarding, the application on a public job page. */
export const JobEntry = defineAsyncComponent(() => import('./JobEntry.vue'))
