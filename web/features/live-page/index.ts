import { defineAsyncComponent } from 'vue'

/** The page of a browser on the server, mirrored as a page. */
export const BrowserDom = defineAsyncComponent(() => import('./BrowserDom.vue'))
