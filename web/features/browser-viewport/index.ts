import { defineAsyncComponent } from 'vue'

/** The live picture of a browser on the server, which takes the user's input. */
export const BrowserViewport = defineAsyncComponent(() => import('./BrowserViewport.vue'))
