import { randomUUID } from 'node:crypto'
import { browserUrl, findBrowserUrl, SubmissionGuard } from '@/platform/agent-pages'
import { LoadError, type OpenedWindow } from '@/platform/shell'
import { BrowserViewport } from '@/src/main/browser'
import {
  currentTask,
  type DesktopTask,
  finishedTask,
  newTask,
  ownsTask,
  type RestoredTask,
  type TaskTab,
  tabsOf,
  taskTab,
  taskWebsiteUrl,
} from '@/src/main/tasks'
import { stepAsideWhileEmpty } from './empty-window'
import { mayLeadOn, watchPage } from './page-events'
import {
  FOREIGN_TASK,
  partitionName,
  type TabFollower,
  type TabOptions,
  type TabParts,
} from './tab-parts'

const LOGIN_WAIT_MS = 4000
const NO_PAGE = '这个链接是文件，不是网页'

/** For a moment, whatever comes of it. */
async function waitFor(work: Promise<unknown>): Promise<void> {
  let timer: NodeJS.Timeout | undefined
  const late = new Promise((resolve) => (timer = setTimeout(resolve, LOGIN_WAIT_MS)))
  await Promise.race([work.catch(() => {}), late])
  clearTimeout(timer)
}

export function createTabs(parts: TabParts) {
  const { shell, state, leases, runs, shown } = parts
  const followers: TabFollower[] = []

  function makeTab(task: DesktopTask, url: string, window?: OpenedWindow): TaskTab {
    const partition = partitionName(task)
    parts.configureSession(shell.partition(partition))
    const view = shell.createView({ partition, ...(window && { window }) })
    const id = randomUUID()
    const controller = parts.createController(view.page, id, () => {
      if (tab.operationEpoch === null) throw new Error('没有浏览器操作授权')
      leases.assert(task.id, tab.operationEpoch)
    })
    const viewport = new BrowserViewport(view.page, () => controller.invalidate())
    controller.viewport = viewport
    const tab: TaskTab = {
      id,
      taskId: task.id,
      view,
      url,
      title: '正在加载',
      error: null,
      operationEpoch: null,
      controller,
      viewport,
    }
    return tab
  }

  async function createTab(
    url: string,
    given?: DesktopTask,
    {
      activate = true,
      internalBlank = false,
      hasPostBody = false,
      opener,
      window,
    }: TabOptions = {},
  ): Promise<TaskTab> {
    const isBlank = internalBlank && url === 'about:blank'
    // A refused address must leave neither a task nor a tab.
    const address = isBlank ? url : browserUrl(url, state.workbenchOrigin)
    const task = given ?? newTask(state, { url: address, kind: 'application' })
    if (tabsOf(state, task.id).length === 0) runs.loseForm(task)
    task.browserUsed = true
    const tab = makeTab(task, address, window)
    watchPage(parts, tab, task, createTab, opener)
    const before = tabsOf(state, task.id).find(({ view }) => view.page === opener)
    const backTo = before?.id ?? task.activeTabId
    state.tabs.set(tab.id, tab)
    if (window) followWindow(tab, task, backTo)
    task.activeTabId = tab.id
    tab.view.visible = false
    parts.window().addView(tab.view)
    if (opener) await SubmissionGuard.of(tab.view.page).follow(SubmissionGuard.of(opener))
    if (activate) selectTab(tab.id)
    else show()
    // With a login the page may have to be loaded once more.
    if (task.kind === 'application' && !hasPostBody) await bringLogin(task, address)
    if (opener && !(await mayLeadOn(parts, task, opener.url, address))) {
      await disposeTab(tab, backTo)
      return tab
    }
    if (window && isBlank && backTo) stepAsideWhileEmpty(parts, tab, task, backTo)
    void load(tab, address, backTo)
    // The tab may have been closed while the login was fetched.
    if (state.tabs.has(tab.id)) await Promise.all(followers.map((follower) => follower.added(tab)))
    return tab
  }

  /** The page waits a moment for the account's own login to the site. */
  async function bringLogin(task: DesktopTask, address: string): Promise<void> {
    if (!parts.logins) return
    const partition = shell.partition(partitionName(task))
    // A busy computer takes seconds to open the page itself, which are none of the server's.
    await waitFor(partition.cookies.list())
    await waitFor(parts.logins.pull(task, partition, address, Date.now() + LOGIN_WAIT_MS))
  }

  /** The pages that have to do with the window close it, and want it to be seen. */
  function followWindow(tab: TaskTab, task: DesktopTask, backTo: string | null): void {
    const { page } = tab.view
    page.on('closing', () => goBack(tab, backTo))
    page.on('called', () => {
      if (state.tabs.has(tab.id) && currentTask(state) === task) selectTab(tab.id)
    })
  }

  /** What was only opened for a login or a file is done: the page that led there is shown again. */
  function goBack(tab: TaskTab, backTo: string | null): boolean {
    if (!state.tabs.has(tab.id) || tabsOf(state, tab.taskId).length === 1) return false
    void disposeTab(tab, backTo)
    runs.drainQueue()
    show()
    return true
  }

  async function load(tab: TaskTab, address: string, backTo: string | null): Promise<void> {
    const { page } = tab.view
    if (page.destroyed) {
      // Whoever opened the window has closed it meanwhile.
      goBack(tab, backTo)
      return
    }
    try {
      await page.load(address)
    } catch (error) {
      const isLoadError = error instanceof LoadError
      const isGivenUp = isLoadError && error.code === -3
      // A file brings no page, and what it was opened for would wait for one for ever.
      const isFile = isGivenUp && page.url === '' && tab.error === null
      if (page.destroyed || (isGivenUp && !isFile)) return
      if (isFile && goBack(tab, backTo)) return
      // With each start of the client it would be downloaded again.
      const task = state.tasks.get(tab.taskId)
      if (isFile && task) task.browserUsed = false
      tab.error ??= isFile ? NO_PAGE : isLoadError ? error.description : '页面加载失败，请刷新'
      runs.drainQueue()
      show()
    }
  }

  function show(): void {
    shown.layout()
    shown.publish()
  }

  function selectTab(id: string): void {
    const tab = state.tabs.get(id)
    if (!tab) throw new Error('标签页不存在')
    const task = state.tasks.get(tab.taskId)
    if (!ownsTask(state, task)) throw new Error(FOREIGN_TASK)
    if (state.activeTabId !== id || state.selectedTaskId !== task.id) shown.clearPreview()
    state.selectedTaskId = task.id
    state.activeTabId = id
    state.mode = 'browser'
    const { preferences } = state
    preferences.section = 'assistant'
    preferences.browserOpen = true
    if (task.kind === 'application') {
      preferences.applicationDetail = true
    } else {
      preferences.assistantTab = 'conversation'
      preferences.conversationId = task.id
    }
    // A running agent keeps its page, whatever the user looks at.
    if (!leases.has(task.id)) task.activeTabId = id
    show()
  }

  /** Another page of the task takes its place. Settles when the page is gone. */
  function disposeTab(tab: TaskTab, backTo?: string | null): Promise<void> {
    for (const follower of followers) follower.removed(tab)
    shown.returnDetached(tab.id)
    tab.view.visible = false
    parts.window().removeView(tab.view)
    state.tabs.delete(tab.id)
    const task = state.tasks.get(tab.taskId)
    if (task?.activeTabId === tab.id) {
      const left = tabsOf(state, task.id)
      const next = left.find(({ id }) => id === backTo) ?? left[0]
      task.activeTabId = next?.id ?? null
      // The next start opens what is shown now.
      task.lastBrowserUrl = findBrowserUrl(next?.url, state.workbenchOrigin) ?? task.lastBrowserUrl
    }
    if (state.activeTabId === tab.id) state.activeTabId = task?.activeTabId ?? null
    return closePage(tab)
  }

  /** With its last page an account's storage is out of reach, and a login of just now not yet kept. */
  async function closePage({ taskId, view: { page } }: TaskTab): Promise<void> {
    const task = state.tasks.get(taskId)
    if (task) {
      await shell
        .partition(partitionName(task))
        .cookies.flush()
        .catch(() => {})
    }
    if (!page.destroyed) page.close()
  }

  /** Gives restored tasks their pages back: the website, or the demo page for want of one. */
  async function reopenTabs(restored: readonly RestoredTask[], demoUrl: string): Promise<void> {
    await Promise.all(
      restored
        .filter(({ task }) => ownsTask(state, task) && task.browserUsed && !finishedTask(task))
        .map(({ task, isDemo }) => {
          const website = isDemo ? '' : taskWebsiteUrl(task, state.workbenchOrigin)
          return createTab(website || demoUrl, task)
        }),
    )
  }

  /**
   * The page comes anew without asking its user whether it may leave. It begins where the application did:
   * a page for logins may ask again whoever is logged in.
   */
  async function reopenPage(task: DesktopTask): Promise<void> {
    const old = taskTab(state, task)
    const address = old && findBrowserUrl(task.applicationUrl || old.url, state.workbenchOrigin)
    if (!address) return
    const { id } = await createTab(address, task, { activate: currentTask(state) === task })
    await disposeTab(old, id)
  }

  return {
    createTab,
    selectTab,
    disposeTab,
    reopenTabs,
    reopenPage,
    /** Tells of each tab that comes and goes from now on. */
    follow: (follower: TabFollower) => void followers.push(follower),
  }
}
export type Tabs = ReturnType<typeof createTabs>
