import {
  cancelPending,
  type ClientState,
  currentTab,
  currentTask,
  type DesktopTask,
  finishedTask,
  newTask,
  ownsTask,
  settleStreaming,
  tabsOf,
  type TaskTab,
  taskBucket,
  tabUrl,
  taskWebsiteUrl,
} from '@/src/main/tasks'
import { singleFlight } from '@/web/model/single-flight'
import type { TaskControls } from './leases'

export interface TaskControlParts {
  state: ClientState
  leases: TaskControls
  tabs: {
    createTab(url: string, task: DesktopTask): Promise<unknown>
    selectTab(id: string): void
    disposeTab(tab: TaskTab): void
  }
  shown: { layout(): void; publish(): void; clearPreview(): void }
  savePreferences: () => void
  /** Where a task without a website opens. */
  demoUrl: () => string
  /** Lets the workbench show the conversation. */
  openAssistant: () => void
  /** Lets the workbench open one of its pages. */
  openWorkbenchPage: (path: string) => void
}

/** Which task the user works with, and how tasks are stopped and ended. */
export function createTaskControl(parts: TaskControlParts) {
  const { state, leases, tabs, shown } = parts
  const { preferences } = state

  const show = () => {
    parts.savePreferences()
    shown.layout()
    shown.publish()
  }

  /** Hands the task's pages to the user. */
  async function stopTask(taskId: string): Promise<void> {
    const task = state.tasks.get(taskId)
    if (!task || finishedTask(task)) return
    leases.stop(task.id)
    cancelPending(task)
    settleStreaming(task)
    Object.assign(task, {
      browserMode: 'human',
      epoch: null,
      status: 'stopped',
      trace: '',
      attention: '已交给你操作。处理完成后发送“继续”，助手会重新观察。',
    } satisfies Partial<DesktopTask>)
    for (const tab of tabsOf(state, task.id)) tab.controller.invalidate()
    shown.publish()
  }

  async function finishTask(id: string): Promise<void> {
    const task = state.tasks.get(id)
    if (!ownsTask(state, task)) throw new Error('任务不存在或属于其他登录账户')
    const isShown = currentTask(state) === task || currentTab(state)?.taskId === id
    const url = tabUrl(state, task)
    await stopTask(id)
    for (const tab of tabsOf(state, id)) tabs.disposeTab(tab)
    const status = task.status === 'completed' ? 'completed' : 'closed'
    Object.assign(task, {
      initialUrl: url,
      activeTabId: null,
      status,
      archived: task.kind === 'application' && status === 'closed',
      attention: null,
      waitingReason: null,
      streaming: null,
      trace: '',
      updatedAt: new Date().toISOString(),
    } satisfies Partial<DesktopTask>)
    if (isShown) leaveTask(task)
    shown.layout()
    shown.publish()
  }

  function leaveTask({ kind }: DesktopTask): void {
    select(null)
    preferences.browserOpen = false
    preferences.applicationDetail = false
    if (kind === 'application') {
      preferences.assistantTab = 'applications'
      preferences.bucket = 'finished'
    }
    parts.savePreferences()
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
    if (isFinished || (!task.activeTabId && task.kind === 'conversation' && !task.browserUsed)) {
      select(task)
      state.mode = 'browser'
      preferences.section = 'assistant'
      if (isFinished) preferences.browserOpen = false
    } else {
      await showPage(task)
    }
    if (task.kind === 'conversation') preferences.conversationId = id
    else preferences.bucket = taskBucket(task)
    preferences.assistantTab = task.kind === 'conversation' ? 'conversation' : 'applications'
    preferences.applicationDetail = task.kind === 'application'
    show()
  }

  async function showPage(task: DesktopTask): Promise<void> {
    const website = taskWebsiteUrl(task, state.workbenchOrigin)
    const tab = state.tabs.get(task.activeTabId ?? '')
    if (!tab) {
      await tabs.createTab(website || parts.demoUrl(), task)
      return
    }
    if (tab.url === 'about:blank' && task.epoch === null && website) {
      await tab.view.page.load(website).catch(() => {})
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
    stopTask,
    showApplication,
    /** Asked twice, a task is ended once. */
    endTask: (id: string) => singleFlight(`end-task:${id}`, () => finishTask(id)),
    newConversation,
    selectTask,
  }
}
export type TaskControl = ReturnType<typeof createTaskControl>
