import { type DesktopTask, finishedTask, taskWebsiteUrl } from '@/src/main/tasks'
import type { RequestParts } from './request-parts'

/** Brings an application before the user, with a page again when it had lost its own. */
export async function openApplication(
  { state, tabs, control }: Pick<RequestParts, 'state' | 'tabs' | 'control'>,
  task: DesktopTask,
): Promise<void> {
  const isWithoutPage = !finishedTask(task) && !state.tabs.has(task.activeTabId ?? '')
  const website = taskWebsiteUrl(task, state.workbenchOrigin) || task.initialUrl
  const opening = isWithoutPage ? tabs.createTab(website, task) : null
  // A page takes its time, and the user may be elsewhere before it is there.
  control.showApplication(task)
  await opening
}
