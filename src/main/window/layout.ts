import type { AppWindow, Rectangle, Size, View } from '@/platform/shell'
import { type ClientState, currentTask, ownsTask, type TaskTab } from '@/src/main/tasks'
import { hasArea, placeTabView, safeBounds } from './window-layout'
import { browserVisible, fullContent, showsTask, type WindowState } from './window-state'

export interface LayoutParts {
  state: ClientState
  windowState: WindowState
  /** Null before it is made. */
  window: () => AppWindow | null
  workbench: () => View | null
  chat: () => View | null
  /** The page of this tab is shown although an agent drives it, until the next layout. */
  staysInSight: (tab: TaskTab, layout: () => void) => boolean
}

/** Of the shell page, until it reports its own rectangles. */
const SIDEBAR = 216
const HEADER = 52
const BROWSER_TOP = 159

/** Puts the workbench, the conversation and the tabs where they belong; after every change of them. */
export function createLayout(parts: LayoutParts) {
  const { state, windowState, window, workbench, chat } = parts
  const place = (view: View | null, bounds: Rectangle | null, visible: boolean) => {
    if (!view) return
    if (bounds) view.bounds = bounds
    view.visible = visible
  }

  /** Hidden tabs keep a real size, for an agent that works in the background. */
  function placeTab(
    tab: TaskTab,
    area: Rectangle | null,
    fallback: Rectangle,
    visible: boolean,
  ): void {
    const current = hasArea(tab.view.bounds) ? tab.view.bounds : fallback
    const bounds = tab.captureBounds ?? (hasArea(area) ? area : current)
    placeTabView(tab, bounds, visible)
    if (!tab.captureBounds) tab.viewport.resize(bounds)
  }

  const isOwned = (tab: TaskTab) => ownsTask(state, state.tasks.get(tab.taskId))
  const isDriven = (tab: TaskTab) => state.tasks.get(tab.taskId)?.browserMode === 'agent'
  const isForUser = (tab: TaskTab) =>
    tab.error === null && (!isDriven(tab) || parts.staysInSight(tab, layout))
  const isDetached = (tab: TaskTab) => tab.id === windowState.detachedTabId

  function layShared(size: Size): void {
    place(workbench(), fullContent(size), true)
    const task = currentTask(state)
    const { webSurface, entryPresentation } = windowState
    const isMeant = task && !entryPresentation && webSurface?.taskId === task.id
    const within = (value: unknown) => (isMeant ? safeBounds(value, size.width, size.height) : null)
    const chatArea = within(webSurface?.chat)
    place(chat(), hasArea(chatArea) ? chatArea : null, hasArea(chatArea))

    const area = within(webSurface?.browser)
    const hasPlace = hasArea(area)
    for (const tab of state.tabs.values()) {
      if (isDetached(tab)) continue
      const isMeantTab = hasPlace && tab.id === state.activeTabId && isOwned(tab)
      const visible = isMeantTab && isForUser(tab)
      placeTab(tab, area, { x: 0, y: 0, width: 1024, height: 768 }, visible)
    }
  }

  function layEntry(size: Size): void {
    place(workbench(), fullContent(size), true)
    place(chat(), null, false)
    for (const tab of state.tabs.values()) tab.view.visible = false
  }

  function layFrame({ width, height }: Size): void {
    const { nativeBounds, overlayOpen } = windowState
    const workspace = safeBounds(nativeBounds.workspace, width, height) ?? {
      x: SIDEBAR,
      y: HEADER,
      width: Math.max(1, width - SIDEBAR),
      height: Math.max(1, height - HEADER),
    }
    const isWorkbench = state.mode === 'workbench' && !overlayOpen
    place(workbench(), workspace, isWorkbench && workspace.width > 0)
    const chatArea = safeBounds(nativeBounds.chat, width, height)
    const showsChat = !!chatArea && chatArea.width > 0 && showsTask(state) && !overlayOpen
    place(chat(), chatArea, showsChat)

    const area = safeBounds(nativeBounds.browser, width, height)
    const left = Math.round(0.55 * width)
    const fallback = {
      x: left,
      y: BROWSER_TOP,
      width: Math.max(1, width - left),
      height: Math.max(1, height - BROWSER_TOP),
    }
    const isBrowser = browserVisible(state, windowState)
    for (const tab of state.tabs.values()) {
      const isFree = !overlayOpen && isOwned(tab)
      if (isDetached(tab)) {
        placeTabView(tab, null, isFree && !isDriven(tab))
      } else {
        const isMeant = isFree && isBrowser && tab.id === state.activeTabId
        placeTab(tab, area, fallback, isMeant && isForUser(tab))
      }
    }
  }

  function layout(): void {
    const main = window()
    if (!main || main.destroyed) return
    if (windowState.isShared) layShared(main.contentSize)
    else if (windowState.entryPresentation) layEntry(main.contentSize)
    else layFrame(main.contentSize)
  }
  return layout
}
