import {
  type ClientState,
  currentTask,
  type DesktopTask,
  finishedTask,
  interruptTask,
  ownsTask,
  tabsOf,
  taskWebsiteUrl,
} from '@/src/main/tasks'
import type { DesktopAccount } from '@/web/model/client/desktop-state'

const SIGNED_OUT = '登录账户已退出，任务停在这里。核对页面后发送“继续”。'

export interface AccountChangeParts {
  state: ClientState
  isLeased: (taskId: string) => boolean
  stopTask: (taskId: string) => Promise<void>
  /** Tells the server that no agent works on the task. */
  reportStopped: (task: DesktopTask) => void
  createTab: (url: string, task: DesktopTask, options: { activate: boolean }) => Promise<unknown>
  demoUrl: () => string
  forgetEarlierLogins: (uid: number) => Promise<void>
  /** The login has ended, and not always by the user's hand. */
  openLogin: () => void
  shown: { layout(): void; publish(): void; clearPreview(): void; returnDetached(): void }
  track: (event: string, details: object) => void
}

/** The tasks of the account that left stop and disappear; those of the new one get their pages back. */
export function createAccountChange(parts: AccountChangeParts) {
  const { state, shown } = parts
  const { preferences } = state
  const owned = () => [...state.tasks.values()].filter((task) => ownsTask(state, task))

  return async function changeAccount(account: DesktopAccount): Promise<void> {
    // A page of the account that left must not stay on the screen.
    shown.returnDetached()
    const busy = owned().filter(({ id, pending }) => parts.isLeased(id) || pending.length > 0)
    await Promise.all(busy.map(({ id }) => parts.stopTask(id)))
    for (const task of busy) interruptTask(task, SIGNED_OUT)
    state.metadata = account
    if (account.account) {
      parts.track('desktop_app_signed_in', { platform: process.platform })
    }

    // A client that ended or lost its login while an agent worked could not say so.
    for (const task of owned()) if (task.status === 'interrupted') parts.reportStopped(task)
    const opened = owned()
      .filter((task) => !finishedTask(task) && task.browserUsed && !tabsOf(state, task.id).length)
      .map((task) => {
        const website = taskWebsiteUrl(task, state.workbenchOrigin)
        return parts.createTab(website || parts.demoUrl(), task, { activate: false })
      })
    choose()
    shown.layout()
    shown.publish()
    if (account.account) opened.push(parts.forgetEarlierLogins(account.account.uid))
    else parts.openLogin()
    await Promise.allSettled(opened)
  }

  function choose(): void {
    shown.clearPreview()
    const tab = [...state.tabs.values()].find(({ taskId }) =>
      ownsTask(state, state.tasks.get(taskId)),
    )
    state.activeTabId = tab?.id ?? null
    const { assistantTab, conversationId = '' } = preferences
    const remembered = state.tasks.get(conversationId)
    const isTalking = assistantTab === 'conversation' && remembered?.kind === 'conversation'
    const isRemembered = isTalking && ownsTask(state, remembered)
    state.selectedTaskId = isRemembered ? remembered.id : (tab?.taskId ?? null)
    if (currentTask(state)) return
    preferences.browserOpen = false
    preferences.applicationDetail = false
  }
}
