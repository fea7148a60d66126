import type { BrowserHealth } from '@/web/features/browser-stream'

/** How a task's browser is shown: its page as a picture or mirrored, or the desktop around it. */
export type ViewerMode = 'page' | 'dom' | 'desktop'

/** `unknown`: another view begins. `unverifiable`: its connection cannot be seen from here. */
export type ViewerHealth = BrowserHealth | 'unknown' | 'unverifiable'
