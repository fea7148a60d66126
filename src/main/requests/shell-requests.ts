import type { shellBridge } from '@/web/model/desktop-bridges'
import type { BridgeHandlers } from '@/web/model/page-bridge'
import { operateTab } from './operate-tab'
import type { RequestParts } from './request-parts'

/** The window's own page. */
export function shellRequests(parts: RequestParts): BridgeHandlers<typeof shellBridge> {
  const { state, windowState, control, tabs, publisher, layout } = parts
  const { snapshot, publish } = publisher
  /** Every change is answered with the state after it. */
  const after = async (change: unknown) => {
    await change
    return snapshot()
  }
  return {
    state: (revision) => (revision === publisher.revision() ? null : snapshot()),
    layout(rectangles) {
      windowState.nativeBounds = rectangles
      layout()
      return null
    },
    overlay(open) {
      windowState.overlayOpen = open
      layout()
      return null
    },
    mode(mode) {
      state.mode = mode
      if (mode === 'browser') state.preferences.section = 'assistant'
      layout()
      publish()
      return snapshot()
    },
    execution(mode) {
      state.executionMode = mode
      publish()
      return snapshot()
    },
    open: (url) => after(tabs.createTab(url)),
    select(id) {
      tabs.selectTab(id)
      return snapshot()
    },
    close: (id) => after(tabs.closeTab(id)),
    navigate: (url) => after(operateTab(parts, 'navigate', url)),
    back: () => after(operateTab(parts, 'back')),
    forward: () => after(operateTab(parts, 'forward')),
    reload: () => after(operateTab(parts, 'reload')),
    section: (section, subpage) => after(parts.navigateSection(section, subpage)),
    selectProfile: (id) => after(parts.account.selectProfile(id, true)),
    newConversation: () => after(control.newConversation()),
    task: (id) => after(control.selectTask(id)),
    archive: (id) => after(control.endTask(id)),
  }
}
