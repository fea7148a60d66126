import type { AppWindow, Shell } from '@/platform/shell'
import type { ClientState, TaskTab } from '@/src/main/tasks'
import { fullContent, type WindowState } from './window-state'

export interface DetachedParts {
  shell: Pick<Shell, 'createWindow'>
  state: ClientState
  windowState: WindowState
  /** The main one. */
  window: () => AppWindow | null
  layout: () => void
  publish: () => void
}

/** A page in a window of its own, which goes back into the main one whenever anything else needs it. */
export function createDetachedBrowser(parts: DetachedParts) {
  const { shell, state, windowState, layout, publish } = parts
  let own: AppWindow | null = null
  let stopFollowing = () => {}

  /** Without a tab it returns whichever is out. */
  function returnDetached(tabId = windowState.detachedTabId): void {
    if (tabId === null || tabId !== windowState.detachedTabId) return
    windowState.detachedTabId = null
    stopFollowing()
    const view = state.tabs.get(tabId)?.view
    const main = parts.window()
    if (view && !view.page.destroyed && main && !main.destroyed) main.addView(view)
    own?.destroy()
    own = null
    layout()
    publish()
  }

  function detach({ id, title, view, viewport }: TaskTab): void {
    returnDetached()
    const titleOf = (text: string) => `${text} · 岚舟浏览器`
    const window = shell.createWindow({ title: titleOf(title), width: 1000, height: 740 })
    own = window
    windowState.detachedTabId = id
    const fit = () => {
      view.bounds = fullContent(window.contentSize)
      viewport.resize(view.bounds)
    }
    window.addView(view)
    window.on('resize', fit)
    window.on('close', (request) => {
      if (state.closing) return
      request.prevent()
      returnDetached()
    })
    stopFollowing = view.page.on('titleChanged', (text) => (window.title = titleOf(text)))
    fit()
    view.visible = true
    layout()
    publish()
  }

  return { detach, returnDetached, end: () => own?.destroy() }
}
export type DetachedBrowser = ReturnType<typeof createDetachedBrowser>
