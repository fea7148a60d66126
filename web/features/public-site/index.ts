import { defineAsyncComponent } from 'vue'

/** The way to the desktop client's installers. */
export const DesktopDownload = defineAsyncComponent(() => import('./frame/DesktopDownload.vue'))
export const ContactServiceDialog = defineAsyncComponent(() => import('./ContactServiceDialog.vue'))
