import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { View } from '@/platform/shell'
import type { BootRecord } from '@/src/boot-record'
import { removeAbandoned } from '@/src/files'
import { runAutomation } from '@/src/main/automation'
import { siteUserAgent } from '@/src/main/browser'
import { startDemoServer } from '@/src/main/demo-page'
import { readLaunchSettings } from '@/src/main/preferences'
import { answerPages } from '@/src/main/requests'
import { createShutdown } from '@/src/main/shutdown'
import { createPageRest, partitionName } from '@/src/main/tabs'
import {
  currentTask,
  ownsTask,
  restoreTasks,
  sectionAt,
  sectionRoute,
  settleStreaming,
  waitingApplications,
} from '@/src/main/tasks'
import {
  applicationMenu,
  chatUrlOf,
  createBringBack,
  createChatView,
  createMainWindow,
  createWorkbenchView,
  linkTarget,
  openInSystem,
  showWindow,
  WORKBENCH_PARTITION,
} from '@/src/main/views'
import { createEntryPresentation } from '@/src/main/window'
import {
  createWorkbenchHandler,
  createWorkbenchSource,
  sameWorkbench,
  type WorkbenchSource,
} from '@/src/main/workbench'
import type { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import { type Client, createClient } from './client'

const PREVIEW_MS = 900
const LOOK_MS = 5000
const RECORD_MS = 2000
/** The oldest workbench that knows how to live inside this client. */
const LOWEST_BRIDGE = 3

type Environment = Readonly<Record<string, string | undefined>>

/** The launcher has settled where everything is, and calls this once. */
export default function start(): void {
  const boot = globalThis.__vanduBoot
  if (!boot) throw new Error('客户端必须由启动器加载')
  startClient(boot, process.env)
}

export function startClient(boot: BootRecord, env: Environment): Client {
  const { shell } = boot
  shell.app.registerPrivilegedScheme('vandu')
  shell.app.defaultUserAgent = siteUserAgent(shell.app.defaultUserAgent)
  const client = createClient(boot, readLaunchSettings(boot.appConfig, env))
  const { opened, settings } = client
  answerPages(
    shell,
    {
      window: () => opened.window?.page,
      chat: () => opened.chat?.page,
      workbench: () => opened.workbench?.page,
      shellFile: pageFile(boot, 'shell.html'),
      chatUrl: chatUrlOf(settings),
      workbenchUrl: settings.workbenchUrl,
    },
    client,
  )
  const life = watchApp(client)
  void bringUp(client, life, env.VANDU_DESKTOP_TEST_RUNNER)
  return client
}

async function bringUp(client: Client, life: Life, runner?: string): Promise<void> {
  const { app, dialogs } = client.boot.shell
  const { state } = client
  try {
    await app.whenReady()
    if (!state.closing) await initialize(client, life)
  } catch (error) {
    // Whoever quits this early takes away what the start still needs.
    if (state.closing) return
    const text = error instanceof Error ? error.message : String(error)
    await dialogs.errorBox('岚舟桌面启动失败', text)
    life.quit(1)
    return
  }
  if (client.settings.isAutomated && !state.closing) await runAutomation(client, runner, life.quit)
}

const pageFile = ({ shellRoot }: BootRecord, name: string) => join(shellRoot, name)

/** What ends with the client, and how it is ended. */
interface Life {
  endWithClient: (end: () => void) => void
  quit: (status: number) => void
}

function watchApp(client: Client): Life {
  const { boot, state, opened, taskFile, leases, agent } = client
  const { shell } = boot
  const ends: (() => void)[] = [
    client.updates.stop,
    () => leases.stop(),
    client.closeEndpoint,
    client.native.end,
    client.detached.end,
  ]
  let exitStatus = 0
  const front = () => showWindow(opened.window)
  shell.app.on('secondInstance', front)
  shell.app.on('activate', front)
  shell.app.on('allWindowsClosed', () => shell.app.quit())
  shell.app.on(
    'quitRequested',
    createShutdown({
      shell,
      state,
      saveTasks() {
        // Only messages are saved, not what an agent is writing at this moment.
        for (const task of state.tasks.values()) settleStreaming(task)
        rememberSection(client)
        taskFile.persist(true)
      },
      partitions: () => [...usedPartitions(client)].map((name) => shell.partition(name)),
      pages: () => {
        const views = [...state.tabs.values()].map(({ view }) => view)
        return [...views, opened.chat, opened.workbench].flatMap((view) => view?.page ?? [])
      },
      stopWork: async () => {
        for (const end of ends) end()
        await Promise.all([taskFile.stop(), agent.close()])
      },
      exitStatus: () => exitStatus,
      onEnd: client.updates.end,
    }),
  )
  return {
    endWithClient: (end) => void ends.push(end),
    quit(status) {
      exitStatus = status
      shell.app.quit()
    },
  }
}

/** The frame marks the section that its user has gone to, and the next start opens it. */
function rememberSection(client: Client): void {
  const { opened, settings, state } = client
  // Behind the frame's own pages the workbench stays where it was.
  if (!settings.isShared && state.mode !== 'workbench') return
  const section = sectionAt(opened.workbench?.page.url ?? '')
  if (!section || section === state.preferences.section) return
  state.preferences.section = section
  client.savePreferences()
  client.publisher.publish()
}

function usedPartitions({ state }: Client): Set<string> {
  const tasks = [...state.tabs.values()].flatMap(({ taskId }) => state.tasks.get(taskId) ?? [])
  return new Set([WORKBENCH_PARTITION, ...tasks.map(partitionName)])
}

async function initialize(client: Client, { endWithClient }: Life): Promise<void> {
  const { boot, state, opened, settings, taskFile, tabs, preview, account } = client
  const { preferences } = state
  await removeAbandoned(boot.dataRoot)
  const { entries, migratedIds } = await taskFile.load()
  const [conversationId] = migratedIds.slice(-1)
  if (conversationId !== undefined) {
    Object.assign(preferences, { conversationId, assistantTab: 'conversation' })
    client.savePreferences()
  }
  const { section, assistantTab, bucket } = preferences
  const remembered = { section, assistantTab, bucket }

  const demo = await startDemoServer(pageFile(boot, 'demo.html'))
  endWithClient(() => demo.close())
  opened.demoUrl = demo.url
  const source = findWorkbench(client)
  if (settings.isShared) serveWorkbench(client, source)
  // The section that was open last is the first page, rather than the second.
  const first = sectionRoute(section, settings.workbenchOrigin) ?? settings.workbenchUrl
  await openWindow(client, first)

  const restored = restoreTasks(state, entries)
  if (!settings.isShared) await tabs.reopenTabs(restored, demo.url)
  if (state.tabs.size === 0 && settings.initialUrl) await tabs.createTab(settings.initialUrl)
  if (!currentTask(state)) {
    Object.assign(preferences, { applicationDetail: false, browserOpen: false })
    preview.clearPreview()
  }
  taskFile.startSaving()
  await showRemembered(client, remembered)
  void client.startAgent()
  void client.native.configure()
  client.layout()
  showWindow(opened.window)
  client.updates.start(source, client.agent.activateIdle)

  const every = (period: number, run: () => unknown) => {
    const timer = setInterval(() => void run(), period)
    endWithClient(() => clearInterval(timer))
  }
  const keepUp = createPace(client, endWithClient)
  const { leases, pollReviewRounds, tellAgain } = client
  const restPages = createPageRest({ state, leases, disposeTab: tabs.disposeTab, now: Date.now })
  const follow = () => (settings.isAutomated ? undefined : account.followAccount())
  void follow()
  // Whoever signs in or out there is led to another page.
  opened.workbench?.page.on('navigated', () => void follow())
  // At one moment: each look wakes the whole client, and those at the server share the login.
  every(LOOK_MS, () => {
    keepUp()
    client.recorder.collectAll()
    restPages()
    void follow()
    void tellAgain()
    void pollReviewRounds()
  })
}

/** Watches pages closely only while one is awake: a resting client wakes the computer seldom. */
function createPace(client: Client, endWithClient: Life['endWithClient']): () => void {
  const { state, leases, preview, recorder, publisher } = client
  let timers: NodeJS.Timeout[] = []
  const stop = () => {
    for (const timer of timers) clearInterval(timer)
    timers = []
  }
  const isBusy = () =>
    leases.owners.length > 0 || [...state.tabs.values()].some(({ view }) => !view.page.asleep)

  function keepUp(): void {
    if (state.closing || !isBusy()) stop()
    else if (timers.length === 0) {
      timers = [
        setInterval(() => void preview.capturePreview(), PREVIEW_MS),
        setInterval(() => recorder.collectAll(), RECORD_MS),
      ]
    }
  }
  publisher.follow(keepUp)
  endWithClient(stop)
  keepUp()
  return keepUp
}

/** The newest workbench on this computer. One that a server shows needs none of its own. */
function findWorkbench({ boot, settings }: Client): WorkbenchSource {
  const { installDir, repoRoot, standalone, dataRoot, appConfig, releaseKey: key } = boot
  const { isShared, workbenchRemote } = settings
  return createWorkbenchSource({
    bundledRoot: standalone ? join(installDir, '..', 'web') : join(repoRoot, 'dist', 'web'),
    cacheRoot: join(dataRoot, 'workbench'),
    signer: key === null ? null : { channel: appConfig.channel ?? 'stable', key },
    remote: isShared ? workbenchRemote : undefined,
    minimumBridge: isShared ? LOWEST_BRIDGE : 0,
  })
}

/** Gives the workbench's pages their files and the way to the server. */
function serveWorkbench({ boot, settings, updates }: Client, source: WorkbenchSource): void {
  const { shell } = boot
  if (!existsSync(join(source.root, 'index.html'))) {
    throw new Error('桌面前端资源缺失，请先执行 build-web')
  }
  const handler = createWorkbenchHandler(source.root, settings.backendApi, fetch, {
    headers: { 'X-Vandu-Desktop-Version': shell.app.version },
    missing: (relative) => source.missing(relative),
    onUpgradeRequired: updates.required,
  })
  shell.partition(WORKBENCH_PARTITION).handleScheme('vandu', handler)
}

/** Opens a link of the client's own pages where its user sees it. */
async function openLink({ boot, settings, openWorkbench }: Client, link: string): Promise<void> {
  const { shell } = boot
  const target = linkTarget(link, settings)
  if (target?.in === 'workbench') openWorkbench(target.url)
  if (target?.in === 'system') await openInSystem(shell, target.url)
}

async function openWindow(client: Client, firstUrl: string): Promise<void> {
  const { boot, state, opened, settings, windowState, layout, publisher, native } = client
  const { shell } = boot
  const { publish } = publisher
  const window = createMainWindow({
    shell,
    state,
    isAutomated: settings.isAutomated,
    hasWayBack: native.isTrayShown,
    quit: client.quit,
    layout,
    publish,
  })
  const { commands, updates } = client
  shell.menu.set(applicationMenu(shell.app.name, process.platform, commands, updates.menu))
  window.on('focus', updates.focused)
  const workbench = createWorkbenchView({
    shell,
    settings,
    publish,
    openLink: (link) => void openLink(client, link),
    onArrival() {
      windowState.webSurface = null
      layout()
    },
    onLoaded(error) {
      const isBack = opened.workbenchError !== null && error === null
      opened.workbenchError = error
      // The conversation comes from the same place, and had failed with it.
      if (isBack && opened.chat) void load(opened.chat, chatUrlOf(settings))
      if (error === null) reportOpening(client)
    },
  })
  const chat = createChatView({
    shell,
    settings,
    publish,
    openLink: (link) => void openLink(client, link),
  })
  Object.assign(opened, { window, workbench, chat })
  const { workbenchUrl } = settings
  const followEntry = createEntryPresentation({
    state,
    windowState,
    window: () => window,
    workbenchUrl,
    layout,
    publish,
  })
  workbench.page.on('navigated', ({ url }) => {
    followEntry(url)
    rememberSection(client)
  })
  const bringBack = createBringBack({ shell, isClosing: () => state.closing, now: Date.now })
  for (const { page } of [window, workbench, chat]) bringBack(page)
  client.configureSession(shell.partition(WORKBENCH_PARTITION), { hasLogins: false })
  window.addView(workbench)
  window.addView(chat)
  const loadWorkbench = () => load(workbench, firstUrl)
  const loadChat = () => load(chat, chatUrlOf(settings))
  const loadFrame = () => window.loadFile(pageFile(boot, 'shell.html'))
  if (!settings.isShared) {
    await loadFrame()
    void loadWorkbench().then(loadChat)
    return
  }
  window.page.on('loadFinished', () => {
    const mark = `document.documentElement.classList.add('shared-workbench')`
    window.page.run(mark).catch(() => {})
  })
  // Nobody sees the frame behind a workbench that fills the window: what is seen comes first.
  void loadWorkbench()
    .then(loadChat)
    .then(loadFrame)
    .catch((error: unknown) => {
      if (!state.closing) console.error(error)
    })
}

/** Only now can the client tell of itself: the workbench page knows whose computer this is. */
function reportOpening({ boot, opened, settings, reportUsage }: Client): void {
  if (!sameWorkbench(opened.workbench?.page.url ?? '', settings.workbenchUrl)) return
  if (!opened.hasReported) void reportUsage('desktop_app_started', {})
  opened.hasReported = true
  void boot.installActivation.report(reportUsage)
}

/** A failure reaches the user through the page's own events. */
async function load({ page }: View, url: string): Promise<void> {
  if (!page.destroyed) await page.load(url).catch(() => {})
}

async function showRemembered(
  { state, control }: Client,
  remembered: Pick<DesktopPreferences, 'section' | 'assistantTab' | 'bucket'>,
): Promise<void> {
  const { preferences } = state
  state.mode = 'browser'
  Object.assign(preferences, { ...remembered, section: 'assistant' })
  if (remembered.assistantTab === 'conversation') {
    const conversation = state.tasks.get(preferences.conversationId ?? '')
    const isOwned = conversation?.kind === 'conversation' && ownsTask(state, conversation)
    if (isOwned) await control.selectTask(conversation.id)
  } else if (waitingApplications(state).length > 0) {
    Object.assign(preferences, { bucket: 'attention', applicationDetail: false })
    return
  }
  if (remembered.section === 'assistant') return
  state.mode = 'workbench'
  preferences.section = remembered.section
}
