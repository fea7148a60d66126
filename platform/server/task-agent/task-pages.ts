import {
  type AgentTab,
  assertKnownPlace,
  browserUrl,
  relay,
  ScopedCdpBridge,
  SubmissionGuard,
  TakesAlong,
} from '@/platform/agent-pages'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { CloudPage } from '@/platform/server/task-browsers/cloud-page'
import type { Tab } from '@/platform/server/task-browsers/tab'
import type { AgentCommand, TaskTabs } from '@/web/model/agents/agent-commands'
import { keptText, ownComputerText, wardedText } from '@/web/model/agents/message-texts'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { fnv1a } from '@/web/model/hash'

interface CloudTab extends AgentTab {
  readonly view: { readonly page: CloudPage }
}

/** Where an agent may go by itself: to places that the user or the task has named. */
export interface KnownPlaces {
  addresses: string[]
  said: string[]
  profile: string
}

/** What the user has written in a conversation. */
export const saidIn = (messages: readonly TaskMessage[]): string[] =>
  messages.flatMap(({ role, content }) =>
    role === 'user' && content.type === 'text' ? content.text : [],
  )

interface Parts extends Pick<ServerParts, 'browsers' | 'address' | 'mayOpen' | 'clock'> {
  placesKnownTo: (taskId: string) => KnownPlaces
  /** Its agent only looks at pages: throws for what it has to keep to itself there. */
  assertMayTell?: (text: string, taskId: string) => void
  /** Throws unless the task's turn still lasts. */
  assertActive: (turn: { taskId: string; epoch: string }) => void
  /** A page of the task has written something to its site. */
  onWrite: (taskId: string) => void
  /** What the user is to read of an address that was refused, or of a form that was kept back. */
  onWarded?: (taskId: string, notice: ReturnType<typeof noticeOf>) => void
}

/** Always the same message: once is enough, however often an agent tries. */
export function noticeOf(taskId: string, reason: string, at: number, status: 'RUNNING' | 'IDLE') {
  const content = { type: 'status', status, reason } as const
  return {
    id: `${taskId}:${fnv1a(reason)}`,
    role: 'system',
    content,
    createdAt: new Date(at),
  } as const
}

/** The pages of the cloud tasks, as their agents reach them: under a guard, and only their own. */
export function createTaskPages({
  browsers,
  address,
  clock,
  mayOpen,
  placesKnownTo,
  assertMayTell,
  assertActive,
  onWrite,
  onWarded,
}: Parts) {
  const agentTabs = new WeakMap<Tab, CloudTab>()
  /** Of tasks whose agents are at work. */
  const open = new Map<string, TaskBrowser>()
  const warn = (taskId: string, reason: string, status: 'RUNNING' | 'IDLE' = 'RUNNING') =>
    onWarded?.(taskId, noticeOf(taskId, reason, clock.now(), status))

  browsers.prepareEach(async (tab, browser, taskId) => {
    const page = new CloudPage(tab, browser.chromium, () => onWrite(taskId), !assertMayTell)
    page.mayOpen = async (url) => {
      const isOpen = await mayOpen(url)
      if (isOpen) return true
      warn(taskId, ownComputerText(url))
      // A window that was opened for it would stay empty.
      if (tab.openerId && tab.url === 'about:blank') void tab.close().catch(() => {})
      return false
    }
    const { id } = tab
    const agentTab: CloudTab = {
      id,
      taskId,
      view: { page },
      viewport: { ready: async () => {} },
      cdpTargetId: id,
      get url() {
        return tab.url
      },
    }
    agentTabs.set(tab, agentTab)
    const guard = SubmissionGuard.of(page)
    guard.onKept = () => warn(taskId, keptText, 'IDLE')
    const opener = browser.tabs.find((one) => one.id === tab.openerId)
    const from = opener && agentTabs.get(opener)
    if (from) void guard.follow(SubmissionGuard.of(from.view.page)).catch(() => {})
    await page.prepared()
  })

  const isAgentTab = (tab: CloudTab | undefined): tab is CloudTab => tab !== undefined

  /** The one in front comes first. */
  function tabsOf(taskId: string): CloudTab[] {
    const browser = open.get(taskId)
    if (!browser) return []
    const { front } = browser
    const others = browser.tabs.filter((tab) => tab !== front)
    return [front, ...others].map((tab) => agentTabs.get(tab)).filter(isAgentTab)
  }

  function browserOf(taskId: string): TaskBrowser {
    const browser = open.get(taskId)
    if (!browser) throw new Error('任务的浏览器还没有打开')
    return browser
  }
  const tabOf = (browser: TaskBrowser, id: unknown): Tab => {
    const found = browser.tabs.find((tab) => tab.id === id)
    if (!found) throw new Error('不能操作其他任务的标签页')
    return found
  }

  const validUrl = (url: unknown) => browserUrl(url, new URL(address()).origin)
  function assertKnown(url: string, taskId: string): Promise<void> {
    const pages = tabsOf(taskId).map(({ view }) => view.page)
    return assertKnownPlace(url, { pages, ...placesKnownTo(taskId) }).catch((error: unknown) => {
      if (error instanceof TakesAlong) warn(taskId, wardedText(error.url))
      throw error
    })
  }

  async function openTab(taskId: string, given: unknown): Promise<CloudTab> {
    const url = given === 'about:blank' ? given : validUrl(given)
    if (url !== 'about:blank') await assertKnown(url, taskId)
    const browser = browserOf(taskId)
    const [first, ...others] = browser.tabs
    // A browser that was opened for nothing in particular begins with an empty page.
    const isFresh = first?.url === 'about:blank' && others.length === 0
    const tab = isFresh ? first : await browser.openTab()
    if (url !== 'about:blank') await tab.page.send('Page.navigate', { url })
    return agentTabs.get(tab)!
  }
  async function closeTab(taskId: string, id: unknown): Promise<void> {
    const browser = browserOf(taskId)
    if (browser.tabs.length < 2) throw new Error('不能关闭本任务最后一个标签页')
    await tabOf(browser, id).close()
  }

  const taskOfTab = (id: string) =>
    [...open].find(([, { tabs }]) => tabs.some((tab) => tab.id === id))?.[0] ?? ''

  const endpoint = new ScopedCdpBridge({
    app: { engineVersion: '0', scriptEngineVersion: '0' },
    windowBounds: () => ({ x: 0, y: 0, width: 1280, height: 800 }),
    getTabs: tabsOf,
    assertActive,
    takeScreenshot: async ({ view }, params) => {
      const { data } = await view.page.debugger.send('Page.captureScreenshot', params)
      return String(data)
    },
    createTab: (url, taskId) => openTab(taskId, url),
    selectTab: async (id, taskId) => {
      const browser = browserOf(taskId)
      browser.bringToFront(tabOf(browser, id))
    },
    closeTab: (id) => closeTab(taskOfTab(id), id),
    validateUrl: validUrl,
    assertMayTell,
    assertKnown,
  })

  return {
    /** The address at which a turn's own tools reach the task's pages. */
    async connect(task: { id: string }, epoch: string): Promise<string> {
      const browser = await browsers.reach(task)
      browser.isAgents = true
      open.set(task.id, browser)
      return endpoint.endpoint(task.id, epoch)
    },
    takeMissed: ({ tabs }: TaskBrowser) =>
      SubmissionGuard.takeMissed(tabs.flatMap((tab) => agentTabs.get(tab)?.view.page ?? [])),
    browserOf,
    guardOf: (tab: Tab): SubmissionGuard => SubmissionGuard.of(agentTabs.get(tab)!.view.page),
    isOpen: (taskId: string) => open.has(taskId),
    front: (taskId: string): CloudPage => tabsOf(taskId)[0]!.view.page,
    /** The page is its user's again, and the agent's way to it closed. */
    handBack(taskId: string): void {
      endpoint.revoke(taskId)
      for (const { view } of tabsOf(taskId)) SubmissionGuard.of(view.page).release()
      const browser = open.get(taskId)
      if (browser) browser.isAgents = false
      open.delete(taskId)
    },
    async manageTabs(taskId: string, { operation, url, id }: AgentCommand): Promise<TaskTabs> {
      const browser = browserOf(taskId)
      if (operation === 'new') await openTab(taskId, url)
      else if (operation === 'select') browser.bringToFront(tabOf(browser, id))
      else if (operation === 'close') await closeTab(taskId, id)
      const tabs = tabsOf(taskId).map(({ id: tabId, url: place, view: { page } }) => ({
        id: tabId,
        url: place,
        title: SubmissionGuard.of(page).secrets.hideIn(page.title),
      }))
      return { active: browser.front.id, tabs }
    },
    async screenshot(taskId: string): Promise<object> {
      const [tab] = tabsOf(taskId)
      if (!tab) throw new Error('任务的浏览器还没有打开')
      await endpoint.prepare(tab)
      const { page } = tab.view
      const take = () => page.debugger.send('Page.captureScreenshot', { format: 'png' })
      return SubmissionGuard.of(page).unseen(take)
    },
    /** Answers how to press there. */
    async aim(taskId: string, { x, y }: { x: number; y: number }): Promise<() => Promise<void>> {
      const [tab] = tabsOf(taskId)
      if (!tab) throw new Error('任务的浏览器还没有打开')
      await endpoint.prepare(tab)
      const send = (type: string) =>
        relay(tab.view.page, 'Input.dispatchMouseEvent', {
          type,
          x,
          y,
          button: 'left',
          clickCount: 1,
        })
      await send('mouseMoved')
      return async () => {
        await send('mousePressed')
        await send('mouseReleased')
      }
    },
    close: () => endpoint.close(),
  }
}
export type TaskPages = ReturnType<typeof createTaskPages>
