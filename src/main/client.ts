import { join } from 'node:path'
import { createLeading } from '@/platform/agent-pages'
import type { AppWindow, Tray, View } from '@/platform/shell'
import type { BootRecord, TrackEvent } from '@/src/boot-record'
import {
  createAccount,
  createAccountChange,
  createForgetAccount,
  createNavigateSection,
  createWorkbenchPage,
  ProfileSelections,
  readUid,
} from '@/src/main/account'
import { createAgentBrowser } from '@/src/main/agent-browser'
import { createApplications } from '@/src/main/applications'
import { BrowserController, createConfigureSession } from '@/src/main/browser'
import { createForgetLogins, createLoginMarks, createLoginSync } from '@/src/main/logins'
import { type LaunchSettings, loadPreferences, savePreferences } from '@/src/main/preferences'
import { createRecorder, type Recorder } from '@/src/main/recorder'
import { openApplication, type RequestParts } from '@/src/main/requests'
import {
  createEndRun,
  createGoOn,
  createLoseForm,
  shareLogins,
  createPrompt,
  createTaskControl,
  reportInterrupted,
  TaskControls,
} from '@/src/main/runs'
import { createQuit, type Quit } from '@/src/main/shutdown'
import { createCloseTab, createTabs, partitionName } from '@/src/main/tabs'
import {
  type ClientState,
  createClientState,
  createTaskFile,
  type TaskFile,
} from '@/src/main/tasks'
import { createUpdates, type Updates } from '@/src/main/updates'
import { createUsage } from '@/src/main/usage'
import {
  createBrowserKeys,
  createMenuCommands,
  createOpenWorkbench,
  type MenuCommands,
  showWindow,
} from '@/src/main/views'
import {
  createDetachedBrowser,
  createLayout,
  createNativeFeatures,
  createPreview,
  createPublisher,
  createWindowState,
  type Preview,
  shownTasks,
} from '@/src/main/window'
import { loginPath } from '@/src/main/workbench'
import { createWork, type Work } from './work'

/** What appears while the client starts. */
export interface Opened {
  window: AppWindow | null
  workbench: View | null
  chat: View | null
  tray: Tray | null
  /** Of the page on which people try the filling of a form. */
  demoUrl: string
  workbenchError: string | null
  /** The server knows that the client has started. */
  hasReported: boolean
}

export interface Client extends RequestParts {
  commands: MenuCommands
  boot: BootRecord
  settings: LaunchSettings
  opened: Opened
  taskFile: TaskFile
  preview: Preview
  agent: Work['agent']
  startAgent: () => Promise<void>
  /** Cuts off the agents' own tools. */
  closeEndpoint: () => void
  pollReviewRounds: Work['pollReviewRounds']
  /** What the server could not be told before, and what could not be done without it. */
  tellAgain: () => Promise<void>
  recorder: Recorder
  configureSession: ReturnType<typeof createConfigureSession>
  updates: Updates
  quit: Quit
  /** Answers whether the server has taken the event; nothing else waits for that. */
  reportUsage: TrackEvent
}

/**
 * The client's parts, each built from those above it. Whoever hears of something that comes later
 * follows it: leases, tabs and the agent have their listeners added.
 */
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
    tray: null,
    demoUrl: '',
    workbenchError: null,
    hasReported: false,
  }
  const demoUrl = () => opened.demoUrl
  const window = () => {
    if (!opened.window) throw new Error('窗口尚未打开')
    return opened.window
  }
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
  const display = createDisplay({ boot, settings, state, leases, opened, taskFile })
  const { shown } = display
  const workbenchPage = () => opened.workbench?.page
  const workbench = createWorkbenchPage({
    page: workbenchPage,
    workbenchUrl: settings.workbenchUrl,
  })
  const reportUsage = createUsage({ boot, settings, state, workbench, page: workbenchPage })
  const track = (event: string, details: object) => void reportUsage(event, details)
  boot.setTrack((event) => track('desktop_workbench_update', { ...event, component: 'agent' }))
  const held = { state, leases, shown, track }
  const ownPages = {
    window: () => opened.window,
    pages: () => [opened.workbench, opened.chat].flatMap((view) => view?.page ?? []),
  }
  const updates = createUpdates({ ...held, ...ownPages, boot, settings })
  const quit = createQuit({ ...ownPages, shell, state })
  const onUpdateRequired = updates.required
  const work = createWork({ ...held, boot, settings, workbench, taskFile, onUpdateRequired })
  const recorder = createRecorder({ ...held, server: work.server })
  const marks = createLoginMarks(file('login-sync.json'))
  const logins = createLoginSync({
    state,
    ask: (request) => workbench.call(request),
    currentUid: () => readUid(workbench).catch(() => undefined),
    partitionOf: (task) => shell.partition(partitionName(task)),
    marks,
  })
  const watched = { ...held, witnesses: { recorder, logins } }
  const { agent, copies, drainQueue, stopTask, turn } = work

  const configureSession = createConfigureSession({
    askForPlace: (question) => shell.dialogs.saveFile(window(), question),
  })
  const { backendApi, workbenchOrigin, ownSites } = settings
  const mayLead = createLeading({ servers: [backendApi, workbenchOrigin], sites: ownSites })
  const tabs = createTabs({
    shell,
    window,
    state,
    configureSession,
    mayLead,
    createController: (...given) => new BrowserController(...given),
    leases,
    runs: { drainQueue, stopTask, loseForm: createLoseForm(copies) },
    shown,
    recorder,
    logins,
  })
  const { forgetLogins, forgetEarlierLogins } = createForgetLogins({
    shell,
    state,
    marks,
    disposeTab: tabs.disposeTab,
    savePreferences: save,
  })
  const tellWorkbench = (listener: string, value?: unknown) => {
    if (settings.isShared) opened.workbench?.page.push(listener, value)
  }
  const openAssistant = () => tellWorkbench('onOpenAssistant')
  const navigate = (path: string) => tellWorkbench('onNavigate', path)
  const control = createTaskControl({
    ...watched,
    agent,
    copies,
    drainQueue,
    stopTask,
    log: (text) => console.error(text),
    tabs,
    savePreferences: save,
    demoUrl,
    openAssistant,
    openWorkbenchPage: navigate,
  })
  const openWorkbench = createOpenWorkbench({ state, settings, opened, navigate, shown })
  const openLogin = () => openWorkbench(loginPath(opened.workbench?.page.url ?? ''))
  const forgetAccount = createForgetAccount({
    ...watched,
    dataRoot: boot.dataRoot,
    isLeased: (id) => leases.has(id),
    stopTask,
    forgetLogins,
  })
  const account = createAccount({
    state,
    settings,
    workbench,
    selections: new ProfileSelections(file('profile-selections.json')),
    changeAccount: createAccountChange({
      ...watched,
      reportStopped: (task) => void reportInterrupted(copies, task),
      isLeased: (id) => leases.has(id),
      stopTask,
      createTab: tabs.createTab,
      demoUrl,
      forgetEarlierLogins,
      openLogin,
    }),
    async onLoginEnded(login) {
      // What can't be found out now, the next login on this computer takes away.
      const uid = await work.server.deletedAccount(login).catch(() => null)
      if (uid !== null) await forgetAccount(uid)
    },
    tellWorkbench: (chosen) => tellWorkbench('onProfileSelected', chosen),
    savePreferences: save,
    publish: shown.publish,
  })
  const applications = createApplications({
    ...watched,
    ...work,
    workbench,
    account,
    tabs,
    logins,
    showApplication: control.showApplication,
    publish: shown.publish,
  })
  const { recordSucceeded, business } = applications
  tabs.follow(applications.nameAfterPage)
  const frame = () => (settings.isShared ? opened.workbench?.page : opened.window?.page)
  tabs.follow(createBrowserKeys({ state, windowState: display.windowState, frame }))
  const goOn = createGoOn({ state, copies, drainQueue, logins })
  shareLogins({ state, leases, goOn, reopenPage: tabs.reopenPage })
  const { executeBrowser, endpoint } = createAgentBrowser({
    app: shell.app,
    mayLead,
    windowBounds: () => window().bounds,
    goOn,
    state,
    leases,
    tabs,
    shown,
    demoUrl,
    shownTasks: () => shownTasks(state),
    business,
  })
  const { newConversation, selectTask, endTask } = control
  const native = createNativeFeatures({
    ...watched,
    shell,
    opened,
    icon: join(boot.shellRoot, 'tray.png'),
    isAutomated: settings.isAutomated,
    runningTaskIds: () => leases.owners,
    showWindow: () => showWindow(opened.window),
    async openTask(task) {
      if (task.kind === 'application') await openApplication({ state, tabs, control }, task)
      else await selectTask(task.id).then(openAssistant)
    },
    stopTask,
    quit: () => void quit(),
  })
  display.publisher.follow(native.update)
  const ends = createEndRun({
    ...watched,
    witnesses: {
      ...watched.witnesses,
      notify: native.notify,
      agentFailed: updates.agentFailed,
    },
    copies,
    recordSucceeded,
    drainQueue,
  })
  const prompt = createPrompt({
    ...work,
    state,
    dataRoot: boot.dataRoot,
    account,
    newConversation,
    logins,
  })
  const navigateSection = createNavigateSection({
    ...watched,
    settings,
    openWorkbench,
    requireOwner: account.requireOwner,
    selectTask,
    newConversation,
    openAssistant,
    savePreferences: save,
  })
  const commands = createMenuCommands({
    ...watched,
    settings,
    opened,
    newConversation,
    openLogin,
    openSection: navigateSection,
    quit,
  })
  return {
    ...display,
    ...watched,
    commands,
    boot,
    settings,
    opened,
    taskFile,
    control,
    tabs,
    closeTab: createCloseTab({ ...watched, disposeTab: tabs.disposeTab, stopTask, endTask }),
    account,
    forgetAccount,
    agent,
    startAgent: () => agent.start({ ...ends, carryOut: executeBrowser, drainQueue }),
    closeEndpoint: () => endpoint.close(),
    pollReviewRounds: work.pollReviewRounds,
    tellAgain: () => work.tellAgain().then(() => goOn.lookAgain()),
    recorder,
    prompt,
    answerQuestion: turn.answerQuestion,
    applications,
    native,
    drainQueue,
    shell,
    window,
    openWorkbench,
    openLogin,
    navigateSection,
    configureSession,
    updates,
    quit,
    reportUsage,
    layout: shown.layout,
    savePreferences: save,
  }
}

interface DisplayParts extends Pick<Client, 'boot' | 'settings' | 'leases' | 'taskFile'> {
  state: ClientState
  opened: Opened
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
  const publisher = createPublisher({
    ...places,
    facts: () => ({
      workbenchUrl: settings.workbenchUrl,
      backendApi: settings.backendApi,
      workbenchError: opened.workbenchError,
      demoUrl: opened.demoUrl,
      isTrayShown: opened.tray?.shown === true,
    }),
    runningTaskIds: () => leases.owners,
    persist: () => taskFile.persist(),
  })
  const { publish } = publisher
  const preview = createPreview({ ...places, publish })

  const layout = createLayout({
    ...places,
    staysInSight: (...given) => preview.staysInSight(...given),
  })
  const detached = createDetachedBrowser({ ...places, shell: boot.shell, layout, publish })
  return {
    windowState,
    preview,
    publisher,
    detached,
    shown: {
      layout,
      publish,
      clearPreview: () => preview.clearPreview(),
      returnDetached: detached.returnDetached,
    },
  }
}
