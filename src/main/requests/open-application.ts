import { type DesktopTask, finishedTask, taskWebsiteUrl } from '@/src/main/tasks'
import type { RequestParts } from './request-parts'

/** Brings an application before the user, with a page again when it had lost its own. */
export async function openApplication(
  { state, tabs, control }: Pick<RequestParts, 'state' | 'tabs' | 'control'>,
  task: DesktopTask,
): Promise<void> {
  if (!finishedTask(task) && !state.tabs.has(task.activeTabId ?? '')) {
    await tabs.createTab(taskWebsiteUrl(task, state.workbenchOrigin) || task.initialUrl, task)
  }
  control.showApplication(task)
}
