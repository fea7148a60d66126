import '@/web/ui/theme.css'
import { createApp } from 'vue'
import UiKitPage from './UiKitPage.vue'

createApp(UiKitPage).mount('#app')
