import { defineAsyncComponent } from 'vue'

/** What the user could do while one task runs, or after it. */
export const NextLoginTask = defineAsyncComponent(() => import('./NextLoginTask.vue'))
export const TaskNextJobs = defineAsyncComponent(() => import('./TaskNextJobs.vue'))
