import {
  applicationState,
  currentTab,
  currentTask,
  type DesktopTask,
  ownsTask,
  sectionAt,
  tabsOf,
  taskBucket,
} from '@/src/main/tasks'
import {
  type BrowserOperation,
  ClientSettings,
  type SurfaceReport,
  type workbenchBridge,
} from '@/web/model/client/desktop-bridges'
import type { BridgeHandlers } from '@/web/model/client/page-bridge'
import { changeSettings } from './change-settings'
import { detachBrowser } from './detach-browser'
import { openApplication } from './open-application'
import { ignoreLoad, operateTab } from './operate-tab'
import type { RequestParts } from './request-parts'

const TITLE_LENGTH = 200

/** The web front-end inside the client. */
export function workbenchRequests(parts: RequestParts): BridgeHandlers<typeof workbenchBridge> {
  const { state, control, tabs, account, publisher, layout, native } = parts
  const { preferences } = state
  const application = (taskId: string): DesktopTask | undefined => {
    const task = state.tasks.get(taskId)
    return task?.kind === 'application' && ownsTask(state, task) ? task : undefined
  }
  const show = () => {
    parts.savePreferences()
    layout()
    publisher.publish()
  }

  return {
    surfaceState: () => publisher.surface(),
    surface(report) {
      recordSurface(parts, report)
      layout()
    },
    async openAssistant(fresh, id) {
      await account.requireOwner()
      const task = state.tasks.get(id ?? preferences.conversationId ?? '')
      if (fresh || task?.kind !== 'conversation' || !ownsTask(state, task)) {
        return control.newConversation().id
      }
      await control.selectTask(task.id)
      return task.id
    },
    async localApplication(taskId) {
      if (state.tasks.get(taskId)?.kind !== 'application') return false
      await account.requireOwner()
      return application(taskId) !== undefined
    },
    async applicationState(taskId) {
      if (state.tasks.get(taskId)?.kind !== 'application') return null
      await account.requireOwner()
      return applicationState(application(taskId))
    },
    async closeApplication(taskId) {
      await account.requireOwner()
      if (!application(taskId)) throw new Error('本机投递任务不存在')
      await control.endTask(taskId)
    },
    async syncTitle(taskId, title) {
      await account.requireOwner()
      const task = application(taskId)
      if (!task || typeof title !== 'string') return
      task.title = title.slice(0, TITLE_LENGTH)
      publisher.publish()
    },
    async browser(asked) {
      await account.requireOwner()
      await operateSelected(parts, asked)
    },
    executionMode: () => state.executionMode,
    startApplication: (input) => parts.applications.startApplication(input),
    async showApplication(taskId) {
      const task = application(taskId)
      if (!task) throw new Error('投递任务不存在')
      await openApplication(parts, task)
      return null
    },
    entryState: () => ({
      preferences: { ...ClientSettings.parse(preferences), tray: native.isTrayShown() },
    }),
    setTodoCount(count) {
      native.setTodoCount(count)
      return null
    },
    async configure(asked) {
      await account.requireOwner()
      const { supported } = parts.shell.notifications
      await changeSettings(parts, asked)
      if (asked.notifications && preferences.notifications && !parts.settings.isAutomated) {
        const body = '本地任务需要你处理时，会在这里提醒你。'
        parts.shell.notifications.show({ title: '岚舟提醒已开启', body, silent: true })
      }
      return { notifications: preferences.notifications, notificationSupported: supported }
    },
    async finishEntry(destination) {
      await account.requireOwner()
      const waiting = [...state.tasks.values()].find(
        (task) => application(task.id) && taskBucket(task) === 'attention' && task.activeTabId,
      )
      if (waiting?.activeTabId) {
        tabs.selectTab(waiting.activeTabId)
        preferences.assistantTab = 'applications'
        preferences.applicationDetail = true
      } else {
        preferences.section = sectionAt(destination) ?? 'jobs'
        state.mode = 'workbench'
      }
      show()
      return null
    },
    async getProfileSelection() {
      await account.requireOwner()
      return account.selectedProfileSummary()
    },
    async notifyProfileSelection(id) {
      await account.selectProfile(id, false)
      return account.selectedProfileSummary()
    },
    forgetAccount: parts.forgetAccount,
  }
}

function recordSurface({ state, windowState }: RequestParts, report: SurfaceReport): void {
  if (report.clear) {
    if (windowState.webSurface?.owner === report.owner) windowState.webSurface = null
    return
  }
  const { owner, taskId, chat, browser } = report
  if (currentTask(state)?.id === taskId) windowState.webSurface = { owner, taskId, chat, browser }
}

async function operateSelected(parts: RequestParts, asked: BrowserOperation): Promise<void> {
  const { state, tabs } = parts
  const { taskId, operation, tabId = '', url } = asked
  if (currentTask(state)?.id !== taskId) throw new Error('任务选择已变化')
  if (operation === 'select') {
    if (state.tabs.get(tabId)?.taskId !== taskId) throw new Error('网页不属于本任务')
    tabs.selectTab(tabId)
    return
  }
  if (operation === 'close') {
    const isOneOfMany = tabsOf(state, taskId).length > 1
    // With its last page an application would end, which has a button of its own.
    if (isOneOfMany && state.tabs.get(tabId)?.taskId === taskId) await parts.closeTab(tabId)
    return
  }
  if (operation === 'stopDownload') {
    state.downloads.get(taskId)?.cancel()
    return
  }
  if (!currentTab(state)) throw new Error('网页不存在')
  if (operation === 'detach') await detachBrowser(parts)
  else if (operation === 'return') parts.detached.returnDetached()
  else await operateTab(parts, operation, url).catch(ignoreLoad)
}
