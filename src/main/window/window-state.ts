import type { Rectangle } from '@/platform/shell'
import { type ClientState, currentTab, currentTask, finishedTask } from '@/src/main/tasks'

/** Where the workbench wants the conversation and the browser of one task. */
export interface WebSurface {
  owner: string
  taskId: string | null
  chat: unknown
  browser: unknown
}

/** A page that an agent drives, as a JPEG data address. */
interface PagePicture {
  data: string
  tabId: string
  /** The run that it shows. */
  epoch: string | null
}

/** What decides over the place of the native views, beside the tasks themselves. */
export interface WindowState {
  /** The workbench fills the window and reports where the other views go. */
  readonly isShared: boolean
  /** The workbench shows its login or demo entry over the whole window. */
  entryPresentation: 'login' | 'demo' | null
  /** As the shell page reports them. */
  nativeBounds: { workspace?: unknown; chat?: unknown; browser?: unknown }
  webSurface: WebSurface | null
  /** The shell page has a dialog open, which native views would cover. */
  overlayOpen: boolean
  /** The tab that is shown in a window of its own. */
  detachedTabId: string | null
  picture: PagePicture | null
}

export function createWindowState(isShared: boolean): WindowState {
  return {
    isShared,
    entryPresentation: null,
    nativeBounds: {},
    webSurface: null,
    overlayOpen: false,
    detachedTabId: null,
    picture: null,
  }
}

/** The native frame shows a task, not the overview or another section. */
export function showsTask({ mode, preferences }: ClientState): boolean {
  return (
    mode === 'browser' &&
    preferences.section === 'assistant' &&
    (preferences.assistantTab === 'conversation' || preferences.applicationDetail === true)
  )
}

/** Whether the selected task's browser is on screen. */
export function browserVisible(state: ClientState, window: WindowState): boolean {
  const task = currentTask(state)
  const { isShared, webSurface } = window
  // The workbench names a place for the browser only while its page shows one.
  const hasPlace = isShared
    ? webSurface?.taskId === task?.id && Boolean(webSurface?.browser)
    : showsTask(state)
  return (
    task?.kind === 'application' &&
    task.browserUsed &&
    !finishedTask(task) &&
    currentTab(state) !== undefined &&
    window.detachedTabId !== state.activeTabId &&
    hasPlace
  )
}

/** The picture while it belongs to the shown tab and the run in flight, or empty. */
export function shownPicture(state: ClientState, { picture }: WindowState): string {
  const task = currentTask(state)
  const isCurrent =
    task?.browserMode === 'agent' &&
    picture?.tabId === state.activeTabId &&
    picture.epoch === task.epoch
  return isCurrent ? picture.data : ''
}

export const fullContent = ({ width, height }: { width: number; height: number }): Rectangle => ({
  x: 0,
  y: 0,
  width,
  height,
})
