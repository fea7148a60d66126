import { findBrowserUrl } from '@/platform/agent-pages'
import type { Download, Rectangle, View } from '@/platform/shell'
import { type BrowserViewport } from '@/src/main/browser'
import type { AgentCommand } from '@/web/model/agents/agent-commands'
import type { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import type { DesktopAccount, ShellSnapshot } from '@/web/model/client/desktop-state'
import type { DesktopTask } from './desktop-task'
import { taskBucket } from './navigation'

/** What an agent's commands to one page go through. */
export interface PageController {
  /** Forgets the elements that were seen: they have moved or gone. */
  invalidate(): void
  execute(command: AgentCommand): Promise<unknown>
  /** The run is over, and the page the user's. */
  release(): void
  viewport?: BrowserViewport
}

/** One browser page of a task, which it never leaves. */
export interface TaskTab<Controller extends PageController = PageController> {
  readonly id: string
  readonly taskId: string
  readonly view: View
  url: string
  title: string
  error: string | null
  /** Its document has been there for a while, whatever it still waits for. */
  isReadable?: boolean
  /** Its site's server is out of order: the next document may be the one that was meant. */
  isOutOfOrder?: boolean
  /** Its user has sent something there, and nobody has looked yet what has become of it. */
  isSent?: boolean
  /** The run whose command works on the tab at this moment. */
  operationEpoch: string | null
  controller: Controller
  viewport: BrowserViewport
  cdpTargetId?: string
  /** Where the view has to stay while a large picture of it is taken. */
  captureBounds?: Rectangle
  /** The bounds that the page last heard of. */
  deliveredBounds?: Rectangle
}

/** How the agent program is; only `src/main/agent` writes it. */
export type AgentFacts = Pick<ShellSnapshot, 'ready' | 'model' | 'agentError' | 'agentVersion'>

/** What the main process holds for its pages. Each fact is here once. */
export interface ClientState {
  /** Kept out of task tabs. */
  readonly workbenchOrigin: string
  readonly preferences: DesktopPreferences
  /** In the order of the saved file, then of creation. */
  readonly tasks: Map<string, DesktopTask>
  readonly tabs: Map<string, TaskTab>
  /** By their task: the last one of each. */
  readonly downloads: Map<string, Download>
  readonly agent: AgentFacts
  /** Null until the workbench's account was first read. */
  metadata: DesktopAccount | null
  /** The task the user selected, which may have no tab, and the tab in the browser pane. */
  selectedTaskId: string | null
  activeTabId: string | null
  mode: 'browser' | 'workbench'
  executionMode: 'desktop' | 'cloud'
  /** The client is quitting. */
  closing: boolean
}

export function createClientState(
  given: Pick<ClientState, 'workbenchOrigin' | 'preferences'>,
): ClientState {
  return {
    ...given,
    tasks: new Map(),
    tabs: new Map(),
    downloads: new Map(),
    agent: { ready: false, model: null, agentError: null, agentVersion: '' },
    metadata: null,
    selectedTaskId: null,
    activeTabId: null,
    mode: 'browser',
    executionMode: 'desktop',
    closing: false,
  }
}

export function signedInUid({ metadata }: ClientState): number | null {
  return metadata?.account?.uid ?? null
}

/** Signed out, only the tasks made while signed out are the user's. */
export function ownsTask(
  state: ClientState,
  task: DesktopTask | null | undefined,
): task is DesktopTask {
  return !!task && task.ownerUid === signedInUid(state)
}

export function currentTask(state: ClientState): DesktopTask | undefined {
  const id = state.selectedTaskId ?? state.tabs.get(state.activeTabId ?? '')?.taskId ?? ''
  const task = state.tasks.get(id)
  return ownsTask(state, task) ? task : undefined
}

export function currentTab(state: ClientState): TaskTab | undefined {
  const tab = state.tabs.get(state.activeTabId ?? '')
  return tab && ownsTask(state, state.tasks.get(tab.taskId)) ? tab : undefined
}

export function taskTab(state: ClientState, task: DesktopTask): TaskTab | undefined {
  const tab = state.tabs.get(task.activeTabId ?? '')
  return tab?.taskId === task.id ? tab : undefined
}

export function tabsOf(state: ClientState, taskId: string): TaskTab[] {
  return [...state.tabs.values()].filter((tab) => tab.taskId === taskId)
}

export function tabUrl(state: ClientState, task: DesktopTask): string {
  return taskTab(state, task)?.url || task.initialUrl
}

export interface Addresses {
  lastBrowserUrl?: string | null
  initialUrl?: string | null
  url?: string | null
  applicationUrl?: string | null
}

/** The task's website: the first of its addresses that a tab may show, or empty. */
export function taskWebsiteUrl(
  task: Addresses,
  workbenchOrigin: string,
  current?: string | null,
): string {
  const addresses = [current, task.lastBrowserUrl, task.initialUrl, task.url, task.applicationUrl]
  for (const address of addresses) {
    const url = address && findBrowserUrl(address, workbenchOrigin)
    if (url) return url
  }
  return ''
}

/** Applications that wait for the user who is signed in. */
export const waitingApplications = (state: ClientState): DesktopTask[] =>
  [...state.tasks.values()].filter(
    (task) =>
      task.kind === 'application' && ownsTask(state, task) && taskBucket(task) === 'attention',
  )

/** Tasks that hold back a restart for an update, over all accounts. */
export function busyDesktopTasks({ tasks }: ClientState, leaseHolders: readonly string[]): number {
  const waiting = [...tasks.values()].filter(
    ({ archived, status }) => !archived && (status === 'queued' || status === 'needs_user'),
  )
  return new Set([...leaseHolders, ...waiting.map(({ id }) => id)]).size
}
