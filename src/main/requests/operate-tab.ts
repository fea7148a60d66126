import { browserUrl } from '@/platform/agent-pages'
import { LoadError, type Page } from '@/platform/shell'
import { currentTab, type TaskTab } from '@/src/main/tasks'
import type { RequestParts } from './request-parts'

/** The user takes the shown page over and moves it. A load fails when the user chooses to stay. */
export async function operateTab(
  { state, leases, control }: Pick<RequestParts, 'state' | 'leases' | 'control'>,
  operation: 'back' | 'forward' | 'reload' | 'stop' | 'navigate',
  url?: string,
): Promise<void> {
  const tab = currentTab(state)
  if (!tab) throw new Error('请先打开网页')
  if (operation === 'stop') {
    stopLoading(tab)
    return
  }
  const address = operation === 'navigate' ? browserUrl(url, state.workbenchOrigin) : ''
  // What waits for a page that has failed begins with the next one.
  const hasFailed = tab.error !== null || tab.isOutOfOrder
  const waits = !hasFailed && state.tasks.get(tab.taskId)?.pending.length
  if (leases.has(tab.taskId) || waits) await control.stopTask(tab.taskId)
  const { page } = tab.view
  if (operation === 'navigate') await visit(page, address, url?.trim().startsWith('http') === true)
  else if (operation === 'reload' && page.url === '') {
    // There is no document yet that could be loaded again.
    tab.title = '正在加载'
    await page.load(tab.url)
  } else page[operation]()
}

const ABORTED = -3
/** From here on the site has shown who it is, and that is in doubt. */
const CERTIFICATES = -200

/** Many a site has no encrypted line, and people type its address without saying so. */
async function visit(page: Page, address: string, isWhole: boolean): Promise<void> {
  try {
    await page.load(address)
  } catch (error) {
    const code = error instanceof LoadError ? error.code : ABORTED
    if (isWhole || code === ABORTED || code <= CERTIFICATES) throw error
    await page.load(address.replace('https:', 'http:'))
  }
}

/** Whoever works on the page goes on with what has come. */
function stopLoading(tab: TaskTab): void {
  if (tab.view.page.url === '') Object.assign(tab, { title: '已停止加载', error: '加载已停止。' })
  tab.view.page.stop()
}

/** Beside the page: what has become of it is told in its place, and staying on one is no failure. */
export function ignoreLoad(error: unknown): void {
  if (!(error instanceof LoadError)) throw error
}
