import { currentTab } from '@/src/main/tasks'
import type { RequestParts } from './request-parts'

/** The user takes the shown page into a window of its own. */
export async function detachBrowser(
  parts: Pick<RequestParts, 'state' | 'leases' | 'control' | 'detached' | 'track'>,
): Promise<void> {
  const { state, leases, control, detached } = parts
  const tab = currentTab(state)
  if (!tab) throw new Error('没有浏览器页面')
  const { taskId } = tab
  if (leases.has(taskId)) throw new Error('先停止或等待助手完成当前轮，再拆出浏览器')
  // What waits for the user goes on waiting.
  if (state.tasks.get(taskId)?.pending.length) await control.stopTask(taskId)
  detached.detach(tab)
  parts.track('desktop_browser_detached', { taskId })
}
