import {
  assertKnownPlace,
  browserUrl,
  type MayLead,
  type Route,
  ScopedCdpBridge,
  SubmissionGuard,
  TakesAlong,
} from '@/platform/agent-pages'
import type { Shell } from '@/platform/shell'
import type { GoOn, TaskControls } from '@/src/main/runs'
import type { TabFollower } from '@/src/main/tabs'
import {
  addNotice,
  currentTask,
  type DesktopTask,
  ownsTask,
  type TaskTab,
  tabsOf,
  taskTab,
} from '@/src/main/tasks'
import { keptText, ownComputerText, wardedText } from '@/web/model/agents/message-texts'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'
import { createCommandRouter, type RouterParts } from './command-router'
import { takeScreenshot } from './take-screenshot'

/** What a window has told the page that opened it takes a moment to show there. */
const OPENER_ANSWERS_WITHIN = 1000

/** One that was opened for a login alone closes by itself, often after a countdown. */
const LOGIN_WINDOW_CLOSES_WITHIN = 4000

export interface AgentBrowserParts extends Omit<
  RouterParts,
  'openEndpoint' | 'tabs' | 'assertKnown' | 'leases'
> {
  app: Shell['app']
  mayLead: MayLead
  leases: Pick<TaskControls, 'assert' | 'onEnd'>
  windowBounds: ScopedCdpBridge['parts']['windowBounds']
  /** What the agent has left to its user is done. */
  goOn?: Omit<GoOn, 'lookAgain'>
  tabs: Omit<RouterParts['tabs'], 'createTab'> & {
    createTab(
      url: string,
      task: DesktopTask,
      options: { activate: boolean; internalBlank?: boolean },
    ): Promise<TaskTab>
    follow(follower: TabFollower): void
  }
}

/** What agents reach of the client's browser: their commands, and an endpoint for their own tools. */
export function createAgentBrowser(parts: AgentBrowserParts) {
  const { state, leases, tabs, shown } = parts

  const findTask = (id: string): DesktopTask => {
    const task = state.tasks.get(id)
    if (!ownsTask(state, task)) throw new Error('任务已暂停或不属于当前账号')
    return task
  }

  function assertActive({ taskId, epoch }: Route): void {
    leases.assert(taskId, epoch)
    const { kind, epoch: current, status } = findTask(taskId)
    if (kind !== 'application' || current !== epoch || status !== 'running') {
      throw new Error('任务已暂停或不属于当前账号')
    }
  }

  async function assertKnown(given: string, task: DesktopTask): Promise<void> {
    if (given === 'about:blank') return
    const url = browserUrl(given, state.workbenchOrigin)
    const open = tabsOf(state, task.id).map(({ view }) => view.page)
    const places = [task.applicationUrl ?? '', task.initialUrl, task.lastBrowserUrl ?? '']
    /** Of those that may lead there at all. */
    async function leading<Place>(all: Place[], addressOf: (place: Place) => string) {
      const may = await Promise.all(all.map((one) => parts.mayLead(addressOf(one), url)))
      return all.filter((_, at) => may[at])
    }
    const known = assertKnownPlace(url, {
      pages: await leading(open, (page) => page.url),
      addresses: await leading(places, (place) => place),
      said: task.messages.filter(({ role }) => role === 'user').map(({ text }) => text),
      profile: `${task.profile ?? ''} ${task.runProfile?.text ?? ''}`,
    })
    await known.catch(async (error: unknown) => {
      if (error instanceof TakesAlong) addNotice(task, wardedText(error.url))
      else if (!(await parts.mayLead('', url))) addNotice(task, ownComputerText(url))
      throw error
    })
  }

  const executeBrowser = createCommandRouter({
    ...parts,
    assertKnown,
    openEndpoint: (taskId, epoch) => endpoint.endpoint(taskId, epoch),
  })

  const manageTab = async (id: string, operation: 'select' | 'close') => {
    const tab = state.tabs.get(id)
    const task = tab && state.tasks.get(tab.taskId)
    if (!task) throw new Error('标签页不存在')
    const command = { action: 'tabs', operation, id }
    await executeBrowser({ taskId: task.id, epoch: task.epoch ?? '', command })
  }

  const endpoint: ScopedCdpBridge = new ScopedCdpBridge({
    app: parts.app,
    windowBounds: parts.windowBounds,
    getTabs(taskId) {
      const task = state.tasks.get(taskId)
      const active = task && taskTab(state, task)
      const others = tabsOf(state, taskId).filter((tab) => tab !== active)
      return active ? [active, ...others] : others
    },
    assertActive,
    async createTab(url, taskId) {
      const task = findTask(taskId)
      await assertKnown(url, task)
      const activate = currentTask(state) === task
      return tabs.createTab(url, task, { activate, internalBlank: true })
    },
    selectTab(id, taskId) {
      if (state.tabs.get(id)?.taskId !== taskId) throw new Error('标签页不属于本任务')
      return manageTab(id, 'select')
    },
    closeTab: (id) => manageTab(id, 'close'),
    async takeScreenshot({ id }, params) {
      const tab = state.tabs.get(id)
      if (!tab) throw new Error('标签页不存在')
      return takeScreenshot(tab, params, shown.layout)
    },
    validateUrl: (url) => browserUrl(url, state.workbenchOrigin),
    assertKnown: (url, taskId) => assertKnown(url, findTask(taskId)),
  })

  const awaitsLogin = ({ taskId }: TaskTab) =>
    manualAttentionKind(state.tasks.get(taskId)?.todo ?? null) !== null
  const mayBeLoginWindow = (tab: TaskTab) =>
    awaitsLogin(tab) && tabsOf(state, tab.taskId).length > 1

  /** What was refused, or has led to a window for it. */
  const isStillLoggingIn = async (tab: TaskTab) =>
    mayBeLoginWindow(tab) ||
    (awaitsLogin(tab) && (await SubmissionGuard.of(tab.view.page).asksForSecret()))

  /** What its user does there from now on may be what an agent has left to them. */
  function awaitUser(tab: TaskTab): void {
    const { taskId, view } = tab
    const { awaited, ownSending } = SubmissionGuard.of(view.page)
    awaited.whenDone((...press) => {
      // The form is in the page behind, which is looked at once the window has closed.
      const goOn = () => state.tabs.has(tab.id) && parts.goOn?.afterPress(taskId, ...press)
      if (mayBeLoginWindow(tab)) setTimeout(goOn, LOGIN_WINDOW_CLOSES_WITHIN).unref()
      else goOn()
    })
    ownSending.onDue = () => {
      tab.isSent = ownSending.isDue
      shown.publish()
    }
    ownSending.onWrite = () => {
      const task = state.tasks.get(taskId)
      if (task) task.hasUserSent = true
    }
    const hearSending = () =>
      ownSending.whenDone(async () => {
        if (await isStillLoggingIn(tab)) hearSending()
        else if (!parts.goOn?.afterLogin(taskId)) parts.goOn?.afterSending(taskId)
      })
    hearSending()
  }

  tabs.follow(endpoint)
  tabs.follow({
    async added(tab) {
      const { taskId, view } = tab
      // Also of a run before the client was last started.
      awaitUser(tab)
      const guard = SubmissionGuard.of(view.page)
      guard.onKept = () => {
        const task = state.tasks.get(taskId)
        if (task) addNotice(task, keptText, 'IDLE')
        shown.publish()
      }
      void guard.watch().catch(() => {})
      const look = () => parts.goOn?.afterLogin(taskId)
      view.page.on('closing', () => setTimeout(look, OPENER_ANSWERS_WITHIN).unref())
    },
    removed() {},
  })
  // A run holds nothing of its pages any more when it is over.
  leases.onEnd((taskId) => {
    endpoint.revoke(taskId)
    for (const tab of tabsOf(state, taskId)) {
      tab.controller.release()
      awaitUser(tab)
    }
  })
  return { executeBrowser, endpoint }
}
