import { type ClientState, finishedTask, type TaskTab } from '@/src/main/tasks'

/** An agent soon goes on with a page, or its user comes back to it. */
const AWAKE_MS = 60_000

export interface PageRestParts {
  state: ClientState
  leases: { has(taskId: string): boolean }
  disposeTab: (tab: TaskTab) => void
  now: () => number
}

/** To be called at intervals: pages of ended tasks end, and the others sleep while nobody needs them. */
export function createPageRest({ state, leases, disposeTab, now }: PageRestParts): () => void {
  const neededAt = new WeakMap<TaskTab, number>()

  function isNeeded({ view, taskId, error }: TaskTab): boolean {
    const waits = state.tasks.get(taskId)?.pending.length
    // A page that has ended can't fall asleep.
    return (
      error !== null ||
      view.visible ||
      view.page.loadingMainFrame ||
      leases.has(taskId) ||
      Boolean(waits)
    )
  }

  return function restPages(): void {
    for (const tab of state.tabs.values()) {
      const task = state.tasks.get(tab.taskId)
      if (isNeeded(tab) || !neededAt.has(tab)) neededAt.set(tab, now())
      else if (task && finishedTask(task)) disposeTab(tab)
      else if (now() - neededAt.get(tab)! > AWAKE_MS) tab.view.page.asleep = true
    }
  }
}
