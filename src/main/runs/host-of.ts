import { type ClientState, type DesktopTask, tabUrl } from '@/src/main/tasks'

/** The site that a task is on. */
export function hostOf(state: ClientState, task: DesktopTask): string {
  const url = tabUrl(state, task)
  return URL.canParse(url) ? new URL(url).host : task.id
}
