import { isDeepStrictEqual } from 'node:util'
import type { AppWindow, Page, View } from '@/platform/shell'
import { chatState, type ClientState, currentTask, taskBucket } from '@/src/main/tasks'
import {
  type ChatStateInput,
  ShellFrame,
  type ShellSnapshot,
  type SurfaceState,
} from '@/web/model/client/desktop-state'
import { type ClientFacts, surfaceState, takeSnapshot } from './snapshot'
import { browserVisible, shownPicture, type WindowState } from './window-state'

export interface PublisherParts {
  state: ClientState
  windowState: WindowState
  window: () => AppWindow | null
  workbench: () => View | null
  chat: () => View | null
  facts: () => ClientFacts
  /** Holders of a run lease, the earliest first. */
  runningTaskIds: () => string[]
  persist: () => void
}

const DrawnFrame = ShellFrame.omit({ revision: true })

/** Numbers the state and sends each page its view of it. */
export function createPublisher(parts: PublisherParts) {
  const { state, windowState } = parts
  /** What pages were told last, without its number. */
  const told = new WeakMap<Page, object>()
  const followers: (() => void)[] = []
  let revision = 0

  /** Built for the page that asks, never for a change: it is long. */
  function snapshot(): ShellSnapshot {
    return takeSnapshot(state, parts.runningTaskIds(), {
      ...parts.facts(),
      revision,
      browserVisible: browserVisible(state, windowState),
      entryPresentation: windowState.entryPresentation,
      preview: shownPicture(state, windowState),
      detached: windowState.detachedTabId !== null,
    })
  }

  const frame = () => DrawnFrame.parse(snapshot())
  const surface = () => {
    const { detachedTabId } = windowState
    return surfaceState(state, { preview: shownPicture(state, windowState), detachedTabId })
  }

  function followShownTask(): void {
    const { preferences } = state
    preferences.browserOpen = browserVisible(state, windowState)
    const task = currentTask(state)
    const isDetail = preferences.assistantTab === 'applications' && preferences.applicationDetail
    if (isDetail && task?.kind === 'application') preferences.bucket = taskBucket(task)
  }

  function tell(page: Page | undefined, listener: string, view: () => object): void {
    if (!page || page.destroyed) return
    // A page that is loading gets the newest state when it has finished.
    if (page.loadingMainFrame) {
      told.delete(page)
      return
    }
    const now = view()
    if (isDeepStrictEqual(told.get(page), now)) return
    told.set(page, now)
    // What changes each time stands last: what comes before it need not travel again.
    page.push(listener, { ...now, revision })
  }

  function publish(): void {
    followShownTask()
    revision += 1
    tell(parts.chat()?.page, 'onState', () => chatState(state))
    if (windowState.isShared) tell(parts.workbench()?.page, 'onSurfaceState', surface)
    // Behind a workbench that fills the window nobody sees it.
    else tell(parts.window()?.page, 'onState', frame)
    parts.persist()
    for (const follow of followers) follow()
  }

  return {
    snapshot,
    chat: (): ChatStateInput => ({ ...chatState(state), revision }),
    surface: (): SurfaceState => ({ ...surface(), revision }),
    publish,
    /** Tells of each change from now on. */
    follow: (follower: () => void) => void followers.push(follower),
    revision: () => revision,
  }
}
export type Publisher = ReturnType<typeof createPublisher>
