import {
  type ClientState,
  currentTask,
  type DesktopTask,
  ownsTask,
  type TaskTab,
  tabsOf,
} from '@/src/main/tasks'
import { FOREIGN_TASK, type TabParts } from './tab-parts'

export interface CloseTabParts {
  state: ClientState
  leases: Pick<TabParts['leases'], 'has'>
  disposeTab: (tab: TaskTab) => void
  stopTask: (taskId: string) => Promise<void>
  endTask: (taskId: string) => Promise<void>
  shown: { layout(): void; publish(): void; clearPreview(): void }
}

/** The user closes a page. With its last one an application ends. */
export function createCloseTab(parts: CloseTabParts) {
  const { state, leases, shown, disposeTab, stopTask } = parts

  async function closeLastOf(task: DesktopTask, tab: TaskTab): Promise<void> {
    await stopTask(task.id)
    if (currentTask(state) === task || state.activeTabId === tab.id) shown.clearPreview()
    disposeTab(tab)
    task.initialUrl = ''
    task.browserUsed = false
  }

  async function closeOneOf(task: DesktopTask, tab: TaskTab): Promise<void> {
    if (leases.has(task.id) || task.epoch !== null || task.pending.length > 0) {
      await stopTask(task.id)
    }
    if (state.activeTabId === tab.id) shown.clearPreview()
    disposeTab(tab)
  }

  return async function closeTab(id: string): Promise<void> {
    const tab = state.tabs.get(id)
    if (!tab) return
    const task = state.tasks.get(tab.taskId)
    if (!ownsTask(state, task)) throw new Error(FOREIGN_TASK)
    const isLast = tabsOf(state, task.id).length === 1
    if (isLast && task.kind === 'application') {
      await parts.endTask(task.id)
      return
    }
    await (isLast ? closeLastOf(task, tab) : closeOneOf(task, tab))
    shown.layout()
    shown.publish()
  }
}
