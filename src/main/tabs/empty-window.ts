import { findBrowserUrl } from '@/platform/agent-pages'
import type { DesktopTask, TaskTab } from '@/src/main/tasks'
import type { TabParts } from './tab-parts'

const EMPTY_FOR_MS = 5000

/** A window without an address keeps nobody from the page behind it. It is seen again once it has one. */
export function stepAsideWhileEmpty(
  { state, runs, shown }: Pick<TabParts, 'state' | 'runs' | 'shown'>,
  { id, view: { page } }: TaskTab,
  task: DesktopTask,
  behind: string,
): void {
  function change(from: string, to: string): void {
    if (!state.tabs.has(to)) return
    if (task.activeTabId === from) task.activeTabId = to
    if (state.activeTabId === from) state.activeTabId = to
    runs.drainQueue()
    shown.layout()
    shown.publish()
  }

  /** What comes may also be a file, and ask where it shall be kept. */
  function comeBack({ url }: { url: string }): void {
    if (!findBrowserUrl(url, state.workbenchOrigin)) return
    clearTimeout(timer)
    if (isAside) change(behind, id)
    isAside = false
  }

  let isAside = false
  const timer = setTimeout(() => {
    isAside = true
    change(id, behind)
  }, EMPTY_FOR_MS)
  page.on('willNavigate', comeBack)
  page.on('navigated', comeBack)
  page.on('destroyed', () => clearTimeout(timer))
}
