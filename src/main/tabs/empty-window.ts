import { findBrowserUrl } from '@/platform/agent-pages'
import type { DesktopTask, TaskTab } from '@/src/main/tasks'
import type { TabParts } from './tab-parts'

const WORLD = 1203
const EMPTY_FOR_MS = 5000
/** Some sites build a part of their own page in it, such as a list to choose from; a few words only ask to wait. */
const IS_BUILT = `document.body !== null &&
  (document.body.innerText.length > 60 || document.querySelector('a, button, input, select, textarea') !== null)`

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
    hasAddress = true
    clearTimeout(timer)
    if (isAside) change(behind, id)
    isAside = false
  }

  async function stepAside(): Promise<void> {
    const isBuilt = await page.runIsolated(WORLD, [IS_BUILT]).catch(() => false)
    if (isBuilt === true || hasAddress || page.destroyed) return
    isAside = true
    change(id, behind)
  }

  let hasAddress = false
  let isAside = false
  const timer = setTimeout(() => void stepAside(), EMPTY_FOR_MS)
  page.on('willNavigate', comeBack)
  page.on('navigated', comeBack)
  page.on('destroyed', () => clearTimeout(timer))
}
