import { defineAsyncComponent } from 'vue'

export { useFirstReady } from './use-first-ready'
export type { ViewerHealth, ViewerMode } from './viewer-health'

export const DesktopSurface = defineAsyncComponent(() => import('./DesktopSurface.vue'))
/** The browser of a task on the server. */
export const BrowserViewer = defineAsyncComponent(() => import('./BrowserViewer.vue'))
