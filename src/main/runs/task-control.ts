import {
  type ClientState,
  type DesktopTask,
  finishedTask,
  newTask,
  ownsTask,
  taskBucket,
  taskWebsiteUrl,
} from '@/src/main/tasks'
import { createEndTask, type TaskEndingParts } from './task-ending'

export interface TaskControlParts extends Omit<TaskEndingParts, 'select'> {
  state: ClientState
  tabs: TaskEndingParts['tabs'] & {
    createTab(url: string, task: DesktopTask): Promise<unknown>
    selectTab(id: string): void
  }
  /** Where a task without a website opens. */
  demoUrl: () => string
  /** Lets the workbench show the conversation. */
  openAssistant: () => void
  /** Lets the workbench open one of its pages. */
  openWorkbenchPage: (path: string) => void
}

/** Which task the user works with, and how tasks are stopped and ended. */
export function createTaskControl(parts: TaskControlParts) {
  const { state, tabs, shown } = parts
  const { preferences } = state

  const show = () => {
    parts.savePreferences()
    shown.layout()
    shown.publish()
  }

  function select(task: DesktopTask | null): void {
    state.selectedTaskId = task?.id ?? null
    state.activeTabId = null
    shown.clearPreview()
  }

  function newConversation(id?: string): DesktopTask {
    const task = newTask(state, { kind: 'conversation', ...(id !== undefined && { id }) })
    select(task)
    state.mode = 'browser'
    preferences.conversationId = task.id
    preferences.section = 'assistant'
    preferences.assistantTab = 'conversation'
    preferences.applicationDetail = false
    show()
    parts.openAssistant()
    return task
  }

  async function selectTask(id: string): Promise<void> {
    const task = state.tasks.get(id)
    if (!ownsTask(state, task)) throw new Error('任务不存在')
    const isFinished = finishedTask(task)
    let opening: Promise<void> | null = null
    if (isFinished || (!task.activeTabId && task.kind === 'conversation' && !task.browserUsed)) {
      select(task)
      state.mode = 'browser'
      preferences.section = 'assistant'
      if (isFinished) preferences.browserOpen = false
    } else {
      opening = showPage(task)
    }
    if (task.kind === 'conversation') preferences.conversationId = id
    else preferences.bucket = taskBucket(task)
    preferences.assistantTab = task.kind === 'conversation' ? 'conversation' : 'applications'
    preferences.applicationDetail = task.kind === 'application'
    show()
    // A page takes its time, and the user may be at another task before it is there.
    await opening
  }

  async function showPage(task: DesktopTask): Promise<void> {
    const website = taskWebsiteUrl(task, state.workbenchOrigin)
    const tab = state.tabs.get(task.activeTabId ?? '')
    if (!tab) {
      await tabs.createTab(website || parts.demoUrl(), task)
      return
    }
    if (tab.url === 'about:blank' && task.epoch === null && website) {
      // A failure reaches the user through the page's own events.
      void tab.view.page.load(website).catch(() => {})
    }
    tabs.selectTab(tab.id)
  }

  function showApplication(task: DesktopTask): void {
    if (state.tabs.has(task.activeTabId ?? '')) {
      tabs.selectTab(task.activeTabId!)
    } else {
      task.activeTabId = null
      select(task)
    }
    state.mode = 'browser'
    preferences.section = 'assistant'
    preferences.assistantTab = 'applications'
    preferences.applicationDetail = true
    preferences.browserOpen = true
    show()
    parts.openWorkbenchPage(`/dashboard/apply/${task.id}`)
  }

  return {
    stopTask: parts.stopTask,
    endTask: createEndTask({ ...parts, select }),
    showApplication,
    newConversation,
    selectTask,
  }
}
export type TaskControl = ReturnType<typeof createTaskControl>
