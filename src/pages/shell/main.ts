import { createApp } from 'vue'
import type { ShellBridge } from '@/web/model/client/desktop-bridges'
import './shell.css'
import ShellPage from './ShellPage.vue'

declare global {
  interface Window {
    readonly vandu: ShellBridge
  }
}

createApp(ShellPage, { bridge: window.vandu }).mount('#app')
