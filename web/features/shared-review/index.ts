import { defineAsyncComponent } from 'vue'

/** For a task's owner: what others are asked and have checked, and the link that lets them. */
export const TaskReviewPanel = defineAsyncComponent(() => import('./TaskReviewPanel.vue'))
export const TaskShareDialog = defineAsyncComponent(() => import('./TaskShareDialog.vue'))
