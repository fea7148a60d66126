import { defineAsyncComponent } from 'vue'

export const SeoApplication = defineAsyncComponent(() => import('./SeoApplication.vue'))
