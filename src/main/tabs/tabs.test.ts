import { afterEach, expect, test, vi } from 'vitest'
import { LoadError } from '@/platform/shell'
import { createMemoryShell } from '@/platform/shell/memory'
import { createConfigureSession } from '@/src/main/browser'
import { TaskControls } from '@/src/main/runs'
import { completeTask, type DesktopTask, loseForm, newTask } from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { createCloseTab, createPageRest, createTabs, type TabParts } from './index'

afterEach(() => void vi.useRealTimers())

function openClient(given: Partial<TabParts> = {}) {
  const answers: number[] = []
  const shell = createMemoryShell({ answer: () => answers.shift() ?? 0 })
  const window = shell.createWindow({ title: '', width: 1200, height: 800 })
  const state = emptyState(7)
  const leases = new TaskControls()
  const stopTask = vi.fn<(id: string) => Promise<void>>(async (id) => leases.stop(id))
  const endTask = vi.fn<(id: string) => Promise<void>>(async () => {})
  const drainQueue = vi.fn<() => void>()
  const publish = vi.fn<() => void>()
  const controllers: { assertActive: () => void }[] = []
  const tabs = createTabs({
    shell,
    window: () => window,
    state,
    mayLead: async () => true,
    configureSession: createConfigureSession({ askForPlace: async () => null }),
    createController: (_page, _id, assertActive) => {
      controllers.push({ assertActive })
      return { invalidate: () => {}, execute: async () => {}, release: () => {} }
    },
    leases,
    runs: { drainQueue, stopTask, loseForm },
    shown: { layout: () => {}, publish, clearPreview: () => {}, returnDetached: () => {} },
    ...given,
  })
  const closeTab = createCloseTab({
    state,
    leases,
    shown: { layout: () => {}, publish, clearPreview: () => {} },
    disposeTab: tabs.disposeTab,
    stopTask,
    endTask,
  })
  const open = async (task?: DesktopTask) => {
    const tab = await tabs.createTab('https://jobs.cn/', task)
    const { page } = shell.views.find((view) => view === tab.view)!
    return { tab, page, task: state.tasks.get(tab.taskId)! }
  }
  return {
    shell,
    window,
    state,
    tabs,
    closeTab,
    open,
    leases,
    answers,
    controllers,
    stopTask,
    endTask,
    drainQueue,
  }
}

type Opened = Awaited<ReturnType<ReturnType<typeof openClient>['open']>>

test('a window that a page has opened is a tab until the page closes it', async () => {
  const { open, state, shell } = openClient()
  const { tab, page, task } = await open()
  await open(task)
  page.openWindow('about:blank', false, { isTaken: false })
  await vi.waitFor(() => expect(state.tabs.size).toBe(3))
  const opened = shell.views.at(-1)!
  await opened.page.navigate('https://login.cn/')
  expect(task.lastBrowserUrl).toBe('https://login.cn/')
  opened.page.emit('closing')
  expect([state.tabs.size, state.activeTabId]).toEqual([2, tab.id])
  expect(task).toMatchObject({ activeTabId: tab.id, lastBrowserUrl: 'https://jobs.cn/' })
})

test('a window that stays empty gives way to the page behind it until it has a page', async () => {
  vi.useFakeTimers()
  const { open, state, shell, drainQueue } = openClient()
  const { tab, page, task } = await open()
  const inFront = () => [task.activeTabId, state.activeTabId]
  async function openEmpty(isBuilt: boolean) {
    page.openWindow('about:blank', false, { isTaken: false })
    await vi.waitFor(() => expect(inFront()).not.toContain(tab.id))
    shell.views.at(-1)!.page.answer = () => isBuilt
    drainQueue.mockClear()
    const opened = task.activeTabId
    await vi.advanceTimersByTimeAsync(6000)
    return opened
  }
  // What its opener builds in it may be a list to choose from.
  const built = await openEmpty(true)
  expect(inFront()).toEqual([built, built])
  shell.views.at(-1)!.page.emit('closing')

  const opened = await openEmpty(false)
  expect(inFront()).toEqual([tab.id, tab.id])
  expect(drainQueue).toHaveBeenCalled()
  await shell.views.at(-1)!.page.navigate('https://login.cn/')
  expect(inFront()).toEqual([opened, opened])
})

test('what became of a file is told until its page was left in sight', async () => {
  const { open, state } = openClient()
  const { tab, page, task } = await open()
  page.emit('download', { id: '1', path: 'a.pdf', state: 'failed', cancel: () => {} })
  const left = []
  for (const isSeen of [false, true]) {
    tab.view.visible = isSeen
    await page.navigate(`https://jobs.cn/${isSeen}`)
    left.push(state.downloads.has(task.id))
  }
  expect(left).toEqual([true, false])
})

test('a link to a new window opens as a second tab of the same task', async () => {
  const { open, state, window } = openClient()
  const { tab, page, task } = await open()
  page.openWindow('https://jobs.cn/apply')
  await vi.waitFor(() => expect(state.tabs.size).toBe(2))

  const second = [...state.tabs.values()][1]!
  expect(second).toMatchObject({ taskId: task.id, url: 'https://jobs.cn/apply' })
  expect([state.activeTabId, task.activeTabId]).toEqual([second.id, second.id])
  expect(window.views).toEqual([tab.view, second.view])
  expect([page.destroyed, state.tasks.size]).toEqual([false, 1])

  page.openWindow('https://jobs.cn/apply', true)
  expect(task.attention).toBe('网站请求以 POST 打开新窗口，请手动操作')
  page.openWindow('mailto:hr@jobs.cn')
  expect(task.attention).toBe('此链接需要在系统浏览器或网站原入口打开')
  expect(state.tabs.size).toBe(2)
})

test.each(['file:///etc/passwd', 'vandu://workbench/dashboard', 'about:blank'])(
  'the refused address %s leaves no task and no tab, and no page gets there',
  async (url) => {
    const { tabs, state, shell, open } = openClient()
    await expect(tabs.createTab(url)).rejects.toThrow('只能在浏览器中打开')
    expect([state.tasks.size, state.tabs.size, shell.views.length]).toEqual([0, 0, 0])
    const { page } = await open()
    expect(await page.navigate(url)).toBe(false)
    expect(page.url).toBe('https://jobs.cn/')
  },
)

test('tabs of two accounts share no storage, and neither reaches the other', async () => {
  const { open, state, shell, tabs, closeTab } = openClient()
  const first = await open()
  signIn(state, 8)
  await open()
  signIn(state, null)
  await open()
  expect(shell.views.map(({ partition }) => partition)).toEqual([
    'vandu-recruitment-7',
    'vandu-recruitment-8',
    'vandu-recruitment-guest',
  ])
  const foreign = '这个任务属于其他登录账户'
  expect(() => tabs.selectTab(first.tab.id)).toThrow(foreign)
  await expect(closeTab(first.tab.id)).rejects.toThrow(foreign)
})

test('closing tabs: the next one of the task takes over, and the last one ends it', async () => {
  const { open, state, closeTab, endTask, stopTask } = openClient()
  const first = await open()
  const second = await open(first.task)
  await closeTab(second.tab.id)
  expect([second.page.destroyed, state.activeTabId, first.task.activeTabId]).toEqual([
    true,
    first.tab.id,
    first.tab.id,
  ])
  await closeTab(first.tab.id)
  expect(endTask).toHaveBeenCalledExactlyOnceWith(first.task.id)

  const talk = await open(newTask(state))
  await closeTab(talk.tab.id)
  expect(stopTask).toHaveBeenCalledExactlyOnceWith(talk.task.id)
  expect(talk.task).toMatchObject({ activeTabId: null, browserUsed: false, initialUrl: '' })
  expect([state.activeTabId, state.tabs.has(talk.tab.id)]).toEqual([null, false])
})

test('a running agent keeps its page, while the user looks at another', async () => {
  const { open, tabs, leases, state, controllers, answers, shell } = openClient()
  const first = await open()
  const second = await open(first.task)
  const epoch = leases.acquire(first.task.id)
  tabs.selectTab(first.tab.id)
  expect([state.activeTabId, first.task.activeTabId]).toEqual([first.tab.id, second.tab.id])

  const { assertActive } = controllers[1]!
  expect(assertActive).toThrow('没有浏览器操作授权')
  second.tab.operationEpoch = epoch
  expect(assertActive).not.toThrow()
  expect(await second.page.navigate('https://jobs.cn/b', true)).toBe(false)
  expect(shell.questions).toEqual([])

  leases.stop(first.task.id)
  expect(assertActive).toThrow('操作已暂停')
  answers.push(0, 1)
  expect(await second.page.navigate('https://jobs.cn/b', true)).toBe(false)
  expect(await second.page.navigate('https://jobs.cn/b', true)).toBe(true)
  expect(shell.questions[0]).toMatchObject({
    message: '离开这个页面？',
    buttons: ['留在页面', '离开'],
  })
  state.closing = true
  expect(await second.page.navigate('https://jobs.cn/c', true)).toBe(true)
})

test('an agent can begin a while after the document is there, whatever never comes', async () => {
  vi.useFakeTimers()
  const { open, drainQueue } = openClient()
  const { tab, page } = await open()
  page.emit('navigationStarted', { mainFrame: true, sameDocument: false })
  page.emit('domReady')
  drainQueue.mockClear()
  expect(tab.isReadable).toBe(false)
  await vi.advanceTimersByTimeAsync(4000)
  expect(tab.isReadable).toBe(true)
  expect(drainQueue).toHaveBeenCalledOnce()
  page.emit('navigationStarted', { mainFrame: true, sameDocument: false })
  expect(tab.isReadable).toBe(false)
})

test('a page that is loaded anew may hold nothing by now, wherever its site leads', async () => {
  const { open } = openClient()
  const { page, task } = await open()
  const pendingSubmission = { kind: 'manual_submit', instructions: '点击「提交申请」' } as const
  const leadTo = (url: string, isReload: boolean) => {
    Object.assign(task, { pendingSubmission })
    page.emit('navigationStarted', { mainFrame: true, sameDocument: false, isReload })
    page.emit('navigated', { url, sameDocument: false })
    return task.pendingSubmission?.instructions
  }
  expect(leadTo('https://jobs.cn/2', false)).toBe(pendingSubmission.instructions)
  expect(leadTo('https://jobs.cn/1', true)).toContain('可能没有保留')
})

test('a page that fails to load says so until one comes; one given up says nothing', async () => {
  const { open } = openClient()
  const { tab, page, task } = await open()
  page.emit('loadFailed', { code: -3, description: 'ERR_ABORTED', mainFrame: true })
  page.emit('loadFailed', { code: -105, description: 'ERR_NAME', mainFrame: false })
  expect(tab.error).toBeNull()

  page.emit('loadFailed', { code: -105, description: 'ERR_NAME', mainFrame: true })
  expect(tab).toMatchObject({ error: 'ERR_NAME (-105)', title: '页面暂时无法加载' })
  await page.load('https://jobs.cn/again')
  expect(tab.error).toBeNull()
  expect(task.lastBrowserUrl).toBe('https://jobs.cn/again')
})

test('an application that waited at a login begins anew where it began', async () => {
  const { open, state, tabs } = openClient()
  const applicationUrl = 'https://jobs.cn/positions/1'
  const { task } = await open(newTask(state, { kind: 'application', applicationUrl }))
  await tabs.reopenPage(task)
  expect([...state.tabs.values()].map(({ url }) => url)).toEqual([applicationUrl])
})

test('a new application page waits for its login, but not for long', async () => {
  vi.useFakeTimers()
  const settle = vi
    .fn<() => Promise<boolean>>()
    .mockResolvedValueOnce(true)
    .mockResolvedValue(false)
  const added = vi.fn<() => Promise<void>>()
  const { tabs, state, drainQueue, shell } = openClient({
    logins: { pull: () => new Promise(() => {}), settle },
  })
  // The page itself takes its time on a busy computer.
  const opened = () => new Promise<[]>((resolve) => setTimeout(resolve, 3000, []))
  vi.spyOn(shell.partition('vandu-recruitment-7').cookies, 'list').mockImplementation(opened)
  tabs.follow({ added, removed: () => {} })
  const opening = tabs.createTab('https://jobs.cn/')
  const tab = [...state.tabs.values()][0]!
  expect(state.activeTabId).toBe(tab.id)
  await vi.advanceTimersByTimeAsync(6999)
  expect(tab.view.page.url).toBe('')
  await vi.advanceTimersByTimeAsync(1)
  expect(tab.view.page.url).toBe('https://jobs.cn/')
  await opening
  // Loaded once more with the login that had to go into the page.
  expect([settle.mock.calls.length, added.mock.calls.length]).toEqual([2, 1])
  expect(drainQueue).toHaveBeenCalled()
})

test('pages that nobody needs sleep, and those of ended tasks go', async () => {
  const { open, state, tabs, leases } = openClient()
  const opened = []
  for (let made = 0; made < 4; made++) opened.push(await open())
  const [seen, worked, resting, ended] = opened as [Opened, Opened, Opened, Opened]
  for (const { tab } of opened) tab.view.visible = tab === seen.tab
  leases.acquire(worked.task.id)
  completeTask(ended.task)
  let now = 0
  const rest = createPageRest({ state, leases, disposeTab: tabs.disposeTab, now: () => now })
  rest()
  now = 100_000
  rest()
  expect([seen, worked, resting].map(({ page }) => page.asleep)).toEqual([false, false, true])
  expect([state.tabs.size, state.activeTabId]).toEqual([3, null])
  await vi.waitFor(() => expect(ended.page.destroyed).toBe(true))
})

test('an address that is a file brings no page, and is not fetched again at the next start', async () => {
  const memory = createMemoryShell()
  const createView = (options: Parameters<typeof memory.createView>[0]) => {
    const view = memory.createView(options)
    view.page.load = async (url) => {
      throw new LoadError(-3, 'ERR_ABORTED', url)
    }
    return view
  }
  const { tabs, state } = openClient({ shell: { ...memory, createView } })
  const tab = await tabs.createTab('https://jobs.cn/form.doc')
  await vi.waitFor(() => expect(tab.error).toBe('这个链接是文件，不是网页'))
  const task = state.tasks.get(tab.taskId)!
  expect(task.browserUsed).toBe(false)
  // One that a page has led to leaves nothing behind.
  const second = await tabs.createTab('https://jobs.cn/again.doc', task)
  await vi.waitFor(() => expect(state.tabs.has(second.id)).toBe(false))
  expect([task.activeTabId, state.activeTabId]).toEqual([tab.id, tab.id])
})
