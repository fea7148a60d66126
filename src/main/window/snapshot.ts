import { browserCapabilities } from '@/src/main/browser'
import {
  type ClientState,
  currentTask,
  type DesktopTask,
  ownsTask,
  shownMessages,
  tabsOf,
  type TaskTab,
  tabUrl,
  taskBucket,
  taskTitle,
  waitingLabel,
} from '@/src/main/tasks'
import type {
  ShellSnapshot,
  SurfaceState,
  TabEntry,
  TaskDetail,
  TaskEntry,
} from '@/web/model/client/desktop-state'

/** What the snapshot tells of the launch. */
export interface ClientFacts extends Pick<
  ShellSnapshot,
  'workbenchUrl' | 'backendApi' | 'workbenchError' | 'demoUrl'
> {
  /** A panel of the desktop shows the client's icon. */
  isTrayShown: boolean
}

export type ShownFacts = Pick<
  ShellSnapshot,
  'revision' | 'browserVisible' | 'entryPresentation' | 'preview' | 'detached'
>

export function history({ view: { page }, url, error }: TaskTab): Partial<TabEntry> {
  if (page.destroyed) return {}
  return {
    canGoBack: page.canGoBack,
    canGoForward: page.canGoForward,
    ready: !error && !page.loadingMainFrame && /^https?:/.test(url),
    loading: page.loadingMainFrame || (page.url === '' && !error),
  }
}

function tabEntry(tab: TaskTab): TabEntry {
  const { id, taskId, title, url, error } = tab
  return { id, taskId, title: title || '新标签页', url, error, ...history(tab) }
}

function taskEntry(state: ClientState, task: DesktopTask): TaskEntry {
  const url = tabUrl(state, task)
  return {
    id: task.id,
    title: taskTitle(task, url),
    kind: task.kind,
    status: task.status,
    bucket: taskBucket(task),
    waitingReason: task.waitingReason,
    waitingLabel: waitingLabel(task.waitingReason),
    attention: task.attention,
    trace: task.trace,
    queued: task.pending.length,
    archived: task.archived,
    updatedAt: task.updatedAt,
    url,
    applicationUrl: task.applicationUrl,
    browserMode: task.browserMode,
    positionId: task.positionId,
    originConversationId: task.originConversationId,
  }
}

function taskDetail(state: ClientState, task: DesktopTask): TaskDetail {
  return {
    id: task.id,
    status: task.status,
    attention: task.attention,
    profile: task.profile,
    profileId: task.profileId,
    profileSource: task.profileSource,
    messages: shownMessages(task),
    started: task.messages.some(({ role }) => role === 'user'),
    streaming: task.streaming,
    trace: task.trace,
    stopping: task.stopping,
    inFlight: task.epoch !== null,
    title: taskTitle(task, tabUrl(state, task)),
    kind: task.kind,
    originConversationId: task.originConversationId,
    legacyMigrated: task.legacyMigrated,
    delegatedApplicationIds: task.delegatedApplicationIds,
    waitingReason: task.waitingReason,
    browserMode: task.browserMode,
    todo: task.todo,
    submissionConfirmation: task.submissionConfirmation,
    pendingSubmission: task.pendingSubmission,
  }
}

function downloadOf({ downloads }: ClientState, task?: DesktopTask) {
  const known = downloads.get(task?.id ?? '')
  if (!known) return {}
  const { id, path, state } = known
  return { download: { id, path, state } }
}

/** As the window lists them: those of the signed-in account. */
export function shownTasks(state: ClientState): TaskEntry[] {
  return [...state.tasks.values()]
    .filter((task) => ownsTask(state, task))
    .map((task) => taskEntry(state, task))
}

/** Everything that the shell page may ask for, of the signed-in account only. */
export function takeSnapshot(
  state: ClientState,
  runningTaskIds: string[],
  { revision, isTrayShown, ...facts }: ClientFacts & ShownFacts,
): ShellSnapshot {
  const { mode, executionMode, activeTabId, preferences, metadata } = state
  const task = currentTask(state)
  return {
    ...state.agent,
    ...facts,
    ...downloadOf(state, task),
    mode,
    executionMode,
    capabilities: browserCapabilities,
    activeTabId,
    taskId: task?.id,
    tabs: [...state.tabs.values()]
      .filter(({ taskId }) => ownsTask(state, state.tasks.get(taskId)))
      .map(tabEntry),
    task: task ? taskDetail(state, task) : null,
    runningTaskId: runningTaskIds[0] ?? null,
    runningTaskIds,
    preferences: { ...preferences, tray: isTrayShown },
    metadata,
    tasks: shownTasks(state),
    // What changes each time stands last: what comes before it need not travel again.
    revision,
  }
}

export function surfaceState(
  state: ClientState,
  shown: Pick<SurfaceState, 'preview' | 'detachedTabId'>,
): Omit<SurfaceState, 'revision'> {
  const task = currentTask(state)
  return {
    taskId: task?.id ?? null,
    activeTabId: state.activeTabId,
    task: task
      ? {
          id: task.id,
          title: taskTitle(task, tabUrl(state, task)),
          kind: task.kind,
          status: task.status,
          browserMode: task.browserMode,
        }
      : null,
    tabs: task ? tabsOf(state, task.id).map(tabEntry) : [],
    ...downloadOf(state, task),
    ...shown,
    conversations: [...state.tasks.values()]
      .filter((one) => one.kind === 'conversation' && !one.archived && ownsTask(state, one))
      .map((one) => ({
        id: one.id,
        title: taskTitle(one, tabUrl(state, one)),
        updatedAt: one.updatedAt,
      })),
    applications: shownTasks(state)
      .filter(({ kind, archived }) => kind === 'application' && !archived)
      .toSorted((one, other) => other.updatedAt.localeCompare(one.updatedAt))
      .map((one) => ({
        id: one.id,
        title: one.title,
        status: one.status,
        waitingLabel: one.waitingLabel,
      })),
  }
}
