import { join } from 'node:path'
import type { AppWindow, View } from '@/platform/shell'
import type { BootRecord } from '@/src/boot-record'
import {
  createAccount,
  createAccountChange,
  createNavigateSection,
  createWorkbenchPage,
  ProfileSelections,
} from '@/src/main/account'
import { createAgentBrowser } from '@/src/main/agent-browser'
import { createApplications } from '@/src/main/applications'
import { BrowserController, createConfigureSession } from '@/src/main/browser'
import { type LaunchSettings, loadPreferences, savePreferences } from '@/src/main/preferences'
import type { RequestParts } from '@/src/main/requests'
import { createDropQueued, createPrompt, createTaskControl, TaskControls } from '@/src/main/runs'
import { createTabs, type Tabs } from '@/src/main/tabs'
import {
  type ClientState,
  createClientState,
  createTaskFile,
  nativeBadgeCount,
  ownsTask,
  taskBucket,
  type TaskFile,
} from '@/src/main/tasks'
import {
  createLayout,
  createPreview,
  createPublisher,
  createWindowState,
  type Preview,
} from '@/src/main/window'
import { loginPath } from '@/src/main/workbench'
import { createWork, type Work } from './work'

/** What appears while the client starts. */
export interface Opened {
  window: AppWindow | null
  workbench: View | null
  chat: View | null
  /** Of the page on which people try the filling of a form. */
  demoUrl: string
  workbenchError: string | null
}

export interface Client extends RequestParts {
  boot: BootRecord
  settings: LaunchSettings
  opened: Opened
  taskFile: TaskFile
  preview: Preview
  agent: Work['agent']
  /** Cuts off the agents' own tools. */
  closeEndpoint: () => void
  pollReviewRounds: Work['pollReviewRounds']
  configureSession: ReturnType<typeof createConfigureSession>
}

/** The client's parts, each knowing of the others only what it is handed here. */
export function createClient(boot: BootRecord, settings: LaunchSettings): Client {
  const { shell } = boot
  const file = (name: string) => join(boot.dataRoot, name)
  const preferences = loadPreferences(file('preferences.json'))
  const save = () => savePreferences(file('preferences.json'), preferences)
  const state = createClientState({ workbenchOrigin: settings.workbenchOrigin, preferences })
  const leases = new TaskControls()
  const opened: Opened = {
    window: null,
    workbench: null,
    chat: null,
    demoUrl: '',
    workbenchError: null,
  }
  const demoUrl = () => opened.demoUrl
  const taskFile = createTaskFile({
    path: file('tasks.json'),
    state,
    demoUrl,
    onSetAside: (path) =>
      void shell.dialogs
        .errorBox('岚舟求职', `以前保存的任务无法读取，原文件已保留为：${path}`)
        .catch(() => {}),
    log: (text) => console.error(text),
  })
  const display = createDisplay({
    boot,
    settings,
    state,
    leases,
    opened,
    taskFile,
    agent: () => work.agent.facts(),
  })
  const { shown } = display
  const workbench = createWorkbenchPage({
    page: () => opened.workbench?.page,
    workbenchUrl: settings.workbenchUrl,
  })
  // Nothing collects usage yet.
  const track = () => {}
  const witnesses = { endpoint: { revoke: (id: string) => handOver(id) } }
  const watched = { state, leases, shown, track, witnesses }
  const work = createWork({
    ...watched,
    boot,
    settings,
    workbench,
    taskFile,
    carryOut: (request) => executeBrowser(request),
    recordSucceeded: (...given) => applications.recordSucceeded(...given),
  })
  const { agent, copies, drainQueue, turn } = work

  const tellWorkbench = (listener: string, value?: unknown) => {
    if (settings.isShared) opened.workbench?.page.push(listener, value)
  }
  const window = () => {
    if (!opened.window) throw new Error('窗口尚未打开')
    return opened.window
  }
  const configureSession = createConfigureSession({
    askForPlace: (question) => shell.dialogs.saveFile(window(), question),
  })
  const laterTabs: Pick<Tabs, 'createTab' | 'selectTab' | 'disposeTab'> = {
    createTab: (...given) => tabs.createTab(...given),
    selectTab: (id) => tabs.selectTab(id),
    disposeTab: (tab) => tabs.disposeTab(tab),
  }
  const openAssistant = () => tellWorkbench('onOpenAssistant')
  const control = createTaskControl({
    ...watched,
    agent,
    copies,
    drainQueue,
    log: (text) => console.error(text),
    tabs: laterTabs,
    savePreferences: save,
    demoUrl,
    openAssistant,
    openWorkbenchPage: (path) => tellWorkbench('onNavigate', path),
  })
  const { stopTask, endTask } = control
  const isLeased = (id: string) => leases.has(id)
  const { createTab } = laterTabs
  const openWorkbench = (path: string) => {
    const { href, pathname, search } = new URL(path, settings.workbenchOrigin)
    const page = opened.workbench?.page
    const current = page?.url ? new URL(page.url).pathname : ''
    state.mode = 'workbench'
    const isWithin = [current, pathname].every((one) => one.startsWith('/dashboard/'))
    // The signed-in workbench goes there by itself, with what was typed in it.
    if (isWithin) tellWorkbench('onNavigate', pathname + search)
    // A failure reaches the user through the page's own events.
    else if (current !== pathname) void page?.load(href).catch(() => {})
    shown.layout()
    shown.publish()
  }
  const openLogin = () => openWorkbench(loginPath(opened.workbench?.page.url ?? ''))
  const account = createAccount({
    state,
    settings,
    workbench,
    selections: new ProfileSelections(file('profile-selections.json')),
    changeAccount: createAccountChange({
      ...watched,
      reportStopped: (task) => {
        if (!task.serverTask) return
        void copies.report(task, { status: 'IDLE', stopped: true }).catch(() => {})
      },
      isLeased,
      stopTask,
      createTab,
      demoUrl,
      openLogin,
    }),
    tellWorkbench: (chosen) => tellWorkbench('onProfileSelected', chosen),
    publish: shown.publish,
  })
  const applications = createApplications({
    ...watched,
    ...work,
    settings,
    workbench,
    account,
    tabs: laterTabs,
    showApplication: control.showApplication,
    publish: shown.publish,
  })
  const { executeBrowser, endpoint, handOver } = createAgentBrowser({
    app: shell.app,
    windowBounds: () => window().bounds,
    state,
    leases,
    tabs: laterTabs,
    shown,
    demoUrl,
    shownTasks: () => display.publisher.snapshot().tasks,
    business: applications.business,
  })
  const tabs = createTabs({
    shell,
    window,
    state,
    configureSession,
    createController: (...given) => new BrowserController(...given),
    endpoint,
    leases,
    runs: { drainQueue, dropQueued: createDropQueued(copies), stopTask, endTask },
    shown,
  })
  const { newConversation, selectTask } = control
  const prompt = createPrompt({
    ...work,
    state,
    settings,
    dataRoot: boot.dataRoot,
    account,
    newConversation,
  })
  const navigateSection = createNavigateSection({
    state,
    settings,
    page: () => opened.workbench?.page,
    requireAccount: account.requireAccount,
    selectTask,
    newConversation,
    openAssistant,
    savePreferences: save,
    shown,
    track,
  })
  return {
    ...display,
    boot,
    settings,
    state,
    opened,
    leases,
    taskFile,
    control,
    tabs,
    account,
    agent,
    closeEndpoint: () => endpoint.close(),
    pollReviewRounds: work.pollReviewRounds,
    prompt,
    answerQuestion: turn.answerQuestion,
    applications,
    witnesses,
    drainQueue,
    shell,
    window,
    openWorkbench,
    openLogin,
    navigateSection,
    track,
    configureSession,
    layout: shown.layout,
    savePreferences: save,
  }
}

interface DisplayParts extends Pick<Client, 'boot' | 'settings' | 'leases' | 'taskFile'> {
  state: ClientState
  opened: Opened
  agent: () => ReturnType<Work['agent']['facts']>
}

/** What puts the state before the user. */
function createDisplay(parts: DisplayParts) {
  const { boot, settings, state, leases, opened, taskFile } = parts
  const windowState = createWindowState(settings.isShared)
  const places = {
    state,
    windowState,
    window: () => opened.window,
    workbench: () => opened.workbench,
    chat: () => opened.chat,
  }
  let todoCount: number | null = null
  const updateBadge = () => {
    const waiting = [...state.tasks.values()].filter(
      (task) =>
        task.kind === 'application' && ownsTask(state, task) && taskBucket(task) === 'attention',
    )
    boot.shell.app.setBadge(nativeBadgeCount(todoCount, waiting.length))
  }
  const layout = createLayout({ ...places, staysInSight: (tab) => preview.staysInSight(tab) })
  const preview = createPreview({ ...places, layout, publish: () => publisher.publish() })
  const publisher = createPublisher({
    ...places,
    facts: () => ({
      ...parts.agent(),
      workbenchUrl: settings.workbenchUrl,
      backendApi: settings.backendApi,
      workbenchError: opened.workbenchError,
      demoUrl: opened.demoUrl,
    }),
    runningTaskIds: () => leases.owners,
    preview: () => preview.preview(),
    persist: () => taskFile.persist(),
    updateNativeIndicators: updateBadge,
  })
  return {
    windowState,
    preview,
    publisher,
    shown: {
      layout,
      publish: publisher.publish,
      clearPreview: () => preview.clearPreview(),
      returnDetached: () => {},
    },
    setTodoCount(count: number | null) {
      todoCount = count
      updateBadge()
    },
  }
}
