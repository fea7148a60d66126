import { defineAsyncComponent } from 'vue'

export const ContactServiceDialog = defineAsyncComponent(() => import('./ContactServiceDialog.vue'))
