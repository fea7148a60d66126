import { defineAsyncComponent } from 'vue'

export const DesktopSurface = defineAsyncComponent(() => import('./DesktopSurface.vue'))
