import type { Page } from '@/platform/shell'
import type { TabFollower } from '@/src/main/tabs'
import type { ClientState } from '@/src/main/tasks'

export interface BrowserKeyParts {
  state: Pick<ClientState, 'activeTabId'>
  windowState: { detachedTabId: string | null }
  /** Draws what surrounds the sites' pages. */
  frame: () => Page | undefined
}

/** A site's page has the keyboard, but what some of its keys are for lies around it. */
export function createBrowserKeys({ state, windowState, frame }: BrowserKeyParts): TabFollower {
  return {
    async added({ id, view }) {
      view.page.on('browserKey', (key) => {
        if (id !== state.activeTabId || id === windowState.detachedTabId) return
        frame()?.focus()
        frame()?.push('onBrowserKey', key)
      })
    },
    removed() {},
  }
}
