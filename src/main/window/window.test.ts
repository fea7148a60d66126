import { expect, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { BrowserViewport } from '@/src/main/browser'
import {
  addBrief,
  completeTask,
  interruptTask,
  newTask,
  type TaskStart,
  type TaskTab,
} from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import {
  ChatState,
  ShellFrame,
  ShellSnapshot,
  SurfaceState,
} from '@/web/model/client/desktop-state'
import {
  createEntryPresentation,
  createLayout,
  createPreview,
  createPublisher,
  createWindowState,
  placeTabView,
  safeBounds,
} from './index'

function openClient(isShared = false) {
  const shell = createMemoryShell()
  const window = shell.createWindow({ title: '', width: 1000, height: 800 })
  const [workbench, chat] = [0, 1].map(() => shell.createView({ partition: 'vandu-workbench' }))
  const state = emptyState(7)
  const windowState = createWindowState(isShared)
  const persist = vi.fn<() => void>()
  const views = {
    window: () => window,
    workbench: () => workbench!,
    chat: () => chat!,
  }
  const publisher = createPublisher({
    state,
    windowState,
    ...views,
    facts: () => ({
      workbenchUrl: 'vandu://workbench/dashboard/jobs',
      backendApi: 'https://api.example',
      workbenchError: null,
      demoUrl: 'http://127.0.0.1:1/',
      isTrayShown: true,
    }),
    runningTaskIds: () => [],
    persist,
  })
  const { publish, snapshot } = publisher
  const preview = createPreview({ state, windowState, ...views, publish })
  const openTab = (start: TaskStart = {}) => {
    const task = newTask(state, { kind: 'application', ...start })
    const view = shell.createView({ partition: 'p' })
    view.visible = false
    const tab: TaskTab = {
      id: `tab of ${task.id}`,
      taskId: task.id,
      view,
      url: 'https://jobs.cn/',
      title: '',
      error: null,
      operationEpoch: null,
      controller: { invalidate: () => {}, execute: async () => {}, release: () => {} },
      viewport: new BrowserViewport(view.page, () => {}),
    }
    state.tabs.set(tab.id, tab)
    task.activeTabId = tab.id
    state.activeTabId = tab.id
    state.selectedTaskId = task.id
    return { task, tab, page: view.page }
  }
  const layout = createLayout({
    state,
    windowState,
    ...views,
    staysInSight: (...given) => preview.staysInSight(...given),
  })
  return {
    window,
    workbench: workbench!,
    chat: chat!,
    state,
    windowState,
    layout,
    openTab,
    persist,
    preview,
    publish,
    snapshot,
  }
}

test.each([
  [
    { x: -5, y: 10.5, width: 2000, height: 20 },
    { x: 0, y: 11, width: 1000, height: 20 },
  ],
  [
    { x: 990, y: 900, width: 50, height: 50 },
    { x: 990, y: 800, width: 10, height: 0 },
  ],
  [{ x: 0, y: 0, width: Number.NaN, height: 1 }, null],
  [{ x: 0, y: 0, width: '5', height: 1 }, null],
  [null, null],
])('a page asks for %j and gets %j', (asked, bounds) => {
  expect(safeBounds(asked, 1000, 800)).toEqual(bounds)
})

test('a hidden tab is shown for a moment when its size has changed, and only then', () => {
  const seen: boolean[] = []
  const view = {
    bounds: { x: 0, y: 0, width: 0, height: 0 },
    set visible(visible: boolean) {
      seen.push(visible)
    },
  }
  const tab = { view } as unknown as TaskTab
  const bounds = { x: 0, y: 0, width: 800, height: 600 }
  placeTabView(tab, bounds, false)
  placeTabView(tab, { ...bounds }, false)
  placeTabView(tab, { ...bounds, width: 700 }, false)
  expect(seen).toEqual([true, false, false, false, true, false, false])
})

test('in the native frame a tab shows where the shell page leaves room for it', () => {
  const { layout, openTab, windowState, state, workbench, chat } = openClient()
  const { task, tab } = openTab()
  layout()
  expect(tab.view).toMatchObject({
    visible: true,
    bounds: { x: 550, y: 159, width: 450, height: 641 },
  })
  expect([workbench.visible, chat.visible]).toEqual([false, false])

  const browser = { x: 500, y: 100, width: 400, height: 600 }
  windowState.nativeBounds = { browser, chat: { ...browser, x: 100 } }
  layout()
  expect([tab.view.bounds, chat.visible, tab.viewport.width]).toEqual([browser, true, 400])

  const isShown = (change: () => void, undo: () => void) => {
    change()
    layout()
    const { visible, bounds } = tab.view
    undo()
    expect(bounds).toEqual(browser)
    return visible
  }
  const { preferences } = state
  expect([
    isShown(
      () => (windowState.overlayOpen = true),
      () => (windowState.overlayOpen = false),
    ),
    isShown(
      () => Object.assign(task, { browserMode: 'agent' }),
      () => Object.assign(task, { browserMode: 'human' }),
    ),
    isShown(
      () => signIn(state, 8),
      () => signIn(state, 7),
    ),
    isShown(
      () => (preferences.section = 'jobs'),
      () => (preferences.section = 'assistant'),
    ),
    isShown(
      () => (windowState.entryPresentation = 'login'),
      () => (windowState.entryPresentation = null),
    ),
    isShown(
      () => {},
      () => {},
    ),
  ]).toEqual([false, false, false, false, false, true])
})

test('in the workbench a tab shows only in the place kept for its own task', () => {
  const { layout, openTab, windowState, workbench, chat } = openClient(true)
  const { task, tab } = openTab()
  layout()
  expect(workbench.bounds).toEqual({ x: 0, y: 0, width: 1000, height: 800 })
  expect(tab.view).toMatchObject({ visible: false, bounds: { width: 1024, height: 768 } })

  const area = { x: 10, y: 20, width: 300, height: 400 }
  const surface = { owner: 'page', taskId: task.id, chat: null, browser: area }
  windowState.webSurface = { ...surface, taskId: 'another' }
  layout()
  expect(tab.view.visible).toBe(false)
  windowState.webSurface = surface
  layout()
  expect(tab.view).toMatchObject({ visible: true, bounds: area })
  expect(chat.visible).toBe(false)
})

test('login and demonstration have a window of their own size, and work gets its own back', () => {
  const { window, layout, windowState, state, publish } = openClient(true)
  const follow = createEntryPresentation({
    state,
    windowState,
    window: () => window,
    workbenchUrl: 'vandu://workbench/dashboard/jobs',
    layout,
    publish,
  })
  const sizes = (url: string) => {
    follow(url)
    const { bounds, minimumSize } = window
    return [bounds.width, bounds.height, minimumSize.width, minimumSize.height]
  }
  window.setSize(1300, 820)
  expect(sizes('vandu://workbench/auth?redirect=%2Fdashboard')).toEqual([960, 640, 760, 560])
  expect(sizes('vandu://workbench/desktop-demo')).toEqual([1180, 760, 900, 560])
  window.setSize(1000, 700)
  expect(sizes('vandu://workbench/desktop-demo?intent=1')).toEqual([1000, 700, 900, 560])
  expect(sizes('vandu://workbench/auth')).toEqual([960, 640, 760, 560])
  expect(sizes('vandu://workbench/dashboard/home')).toEqual([1300, 820, 1000, 640])
  window.setSize(1100, 700)
  expect(sizes('vandu://workbench/dashboard/jobs')).toEqual([1100, 700, 1000, 640])
})

test('each page gets its view of one state, without the tasks of other accounts', () => {
  const { state, openTab, publish, snapshot, window, chat, workbench, persist } = openClient(true)
  openTab({ ownerUid: 8 })
  const talk = newTask(state, { title: '找工作' })
  const { task } = openTab({ originConversationId: talk.id })
  addBrief(task, '请填写')
  state.selectedTaskId = talk.id
  workbench.page.loadingMainFrame = true
  publish()
  workbench.page.loadingMainFrame = false
  publish()

  expect(workbench.page.pushed).toHaveLength(1)
  // Nobody sees the frame behind this workbench.
  expect(window.page.pushed).toEqual([])
  const [chatView, surface] = [chat.page, workbench.page].map(
    ({ pushed }) => JSON.parse(JSON.stringify(pushed.at(-1))) as { name: string; value: unknown },
  )
  expect(ShellSnapshot.parse(JSON.parse(JSON.stringify(snapshot())))).toMatchObject({
    revision: 2,
    taskId: talk.id,
    tabs: [{ taskId: task.id, title: '新标签页', ready: true }],
    tasks: [{ id: talk.id }, { id: task.id, title: '请填写', bucket: 'queue' }],
  })
  expect(ChatState.parse(chatView!.value)).toMatchObject({
    revision: 1,
    ownerUid: 7,
    task: { id: talk.id, applicationTasks: [{ id: task.id }], messages: [] },
  })
  expect([surface!.name, SurfaceState.parse(surface!.value)]).toMatchObject([
    'onSurfaceState',
    {
      revision: 2,
      task: { id: talk.id },
      tabs: [],
      conversations: [{ id: talk.id }],
      applications: [{ id: task.id }],
    },
  ])
  expect(persist).toHaveBeenCalledTimes(2)

  const told = () => [window, workbench, chat].map(({ page }) => page.pushed.length)
  const before = told()
  publish()
  expect(told()).toEqual(before)
  // A document that came meanwhile has not been told.
  chat.page.loadingMainFrame = true
  publish()
  chat.page.loadingMainFrame = false
  publish()
  expect(told()).toEqual([before[0], before[1], before[2]! + 1])
})

test('the native frame is told what it draws, and nothing of what is said', () => {
  const { openTab, publish, window } = openClient()
  const { task } = openTab()
  publish()
  const { name, value } = window.page.pushed.at(-1)!
  expect(name).toBe('onState')
  expect(ShellFrame.parse(value)).toEqual(value)
  expect(value).toMatchObject({ taskId: task.id, tasks: [{ id: task.id }], browserVisible: true })
  task.streaming = { attemptId: '', createdAt: '', text: '你好', reasoning: '' }
  const told = window.page.pushed.length
  publish()
  expect(window.page.pushed).toHaveLength(told)
})

test('the list of applications follows the one that is shown', () => {
  const { state, openTab, publish } = openClient()
  const { task } = openTab()
  Object.assign(state.preferences, { assistantTab: 'applications', applicationDetail: true })
  interruptTask(task, '')
  publish()
  expect(state.preferences).toMatchObject({ bucket: 'attention', browserOpen: true })
  completeTask(task)
  publish()
  expect(state.preferences).toMatchObject({ bucket: 'finished', browserOpen: false })
})

test('the user watches the page while an agent drives it, and never an old picture', async () => {
  const { openTab, preview, snapshot } = openClient()
  const { task, page } = openTab()
  const picture = await page.capture()
  page.capture = async () => ({ ...picture, toJpeg: async () => Buffer.from('jpeg') })
  await preview.capturePreview()
  expect(snapshot().preview).toBe('')

  Object.assign(task, { browserMode: 'agent', epoch: 'one' })
  await preview.capturePreview()
  expect(snapshot()).toMatchObject({ preview: 'data:image/jpeg;base64,anBlZw==', revision: 1 })
  await preview.capturePreview()
  expect(snapshot().revision).toBe(1)

  Object.assign(task, { epoch: 'two' })
  expect(snapshot().preview).toBe('')
  const late = preview.capturePreview()
  preview.clearPreview()
  await late
  expect(snapshot().preview).toBe('')
})

test('a page stays in sight when an agent takes it over, until its picture is there', async () => {
  const { openTab, layout, windowState, snapshot } = openClient(true)
  const { task, tab } = openTab()
  const place = { x: 400, y: 0, width: 600, height: 800 }
  windowState.webSurface = { owner: 'page', taskId: task.id, chat: null, browser: place }
  Object.assign(task, { browserUsed: true })
  layout()
  expect(tab.view.visible).toBe(true)
  Object.assign(task, { browserMode: 'agent', epoch: 'run' })
  layout()
  expect([tab.view.visible, snapshot().preview]).toEqual([true, ''])
  await vi.waitFor(() => expect(tab.view.visible).toBe(false))
  expect(snapshot().preview).toMatch('data:image/jpeg')
})
