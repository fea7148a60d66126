import type { AppWindow, Page, View } from '@/platform/shell'
import { chatState, type ClientState, currentTask, taskBucket } from '@/src/main/tasks'
import { ShellFrame, type ShellSnapshot } from '@/web/model/desktop-state'
import { type ClientFacts, surfaceState, takeSnapshot } from './snapshot'
import { browserVisible, type WindowState } from './window-state'

export interface PublisherParts {
  state: ClientState
  windowState: WindowState
  window: () => AppWindow | null
  workbench: () => View | null
  chat: () => View | null
  facts: () => ClientFacts
  /** Holders of a run lease, the earliest first. */
  runningTaskIds: () => string[]
  preview: () => string
  persist: () => void
  /** Tray, dock badge and their menus. */
  updateNativeIndicators: () => void
}

/** Numbers the state and sends each page its view of it. */
export function createPublisher(parts: PublisherParts) {
  const { state, windowState } = parts
  let revision = 0

  function snapshot(): ShellSnapshot {
    return takeSnapshot(state, parts.runningTaskIds(), {
      ...parts.facts(),
      revision,
      browserVisible: browserVisible(state, windowState),
      entryPresentation: windowState.entryPresentation,
      preview: parts.preview(),
      detached: windowState.detachedTabId !== null,
    })
  }

  function followShownTask(): void {
    const { preferences } = state
    preferences.browserOpen = browserVisible(state, windowState)
    const task = currentTask(state)
    const isDetail = preferences.assistantTab === 'applications' && preferences.applicationDetail
    if (isDetail && task?.kind === 'application') preferences.bucket = taskBucket(task)
  }

  /** A page that is loading gets the newest state when it has finished. */
  function push(page: Page | undefined, listener: string, value: () => unknown): void {
    if (page && !page.destroyed && !page.loadingMainFrame) page.push(listener, value())
  }

  function publish(): void {
    followShownTask()
    revision += 1
    const now = snapshot()
    push(parts.window()?.page, 'onState', () => ShellFrame.parse(now))
    push(parts.chat()?.page, 'onState', () => chatState(now))
    if (windowState.isShared) {
      push(parts.workbench()?.page, 'onSurfaceState', () => surfaceState(now))
    }
    parts.persist()
    parts.updateNativeIndicators()
  }

  return { snapshot, publish, revision: () => revision }
}
export type Publisher = ReturnType<typeof createPublisher>
