import { browserUrl } from '@/platform/agent-pages'
import { LoadError } from '@/platform/shell'
import { currentTab } from '@/src/main/tasks'
import type { BrowserOperation } from '@/web/model/desktop-bridges'
import type { RequestParts } from './request-parts'

const ABORTED = -3

/** The user takes the shown page over and moves it. A load fails when the user chooses to stay. */
export async function operateTab(
  { state, leases, control }: Pick<RequestParts, 'state' | 'leases' | 'control'>,
  operation: Exclude<BrowserOperation['operation'], 'select' | 'detach' | 'return'>,
  url?: string,
): Promise<void> {
  const tab = currentTab(state)
  if (!tab) throw new Error('请先打开网页')
  const address = operation === 'navigate' ? browserUrl(url, state.workbenchOrigin) : ''
  // What waits for a page that has failed begins with the next one.
  const waits = !tab.error && state.tasks.get(tab.taskId)?.pending.length
  if (leases.has(tab.taskId) || waits) await control.stopTask(tab.taskId)
  const { page } = tab.view
  if (operation !== 'navigate') page[operation]()
  else await page.load(address)
}

/** For whoever sees the page itself: staying on one that asks before it is left is no failure. */
export function ignoreStay(error: unknown): void {
  if (!(error instanceof LoadError) || error.code !== ABORTED) throw error
}
