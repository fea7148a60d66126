import type { BrowserHealth } from '@/web/features/browser-stream'

/** How a task's browser is shown: its page alone, or the desktop around it. */
export type ViewerMode = 'page' | 'desktop'

/** `unknown`: another view begins. `unverifiable`: its connection cannot be seen from here. */
export type ViewerHealth = BrowserHealth | 'unknown' | 'unverifiable'
