import { SubmissionGuard } from '@/platform/agent-pages'
import type { ServerCopies } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import {
  changeMessages,
  type ClientState,
  currentTask,
  type DesktopTask,
  NOT_APPROVED,
  PAGE_FAILED,
  ownsTask,
  type PendingInput,
  queueTask,
  signedInUid,
  startTurn,
  tabsOf,
  taskTab,
  taskTitle,
  tabUrl,
} from '@/src/main/tasks'
import { createFlights } from '@/web/model/single-flight'
import { createDropQueued, createHoldQueued } from './drop-queued'
import { hostOf } from './host-of'
import type { TaskControls } from './leases'
import { runProfileOf, type RunStart, runStart } from './run-message'
import { showsServerFault } from './server-fault'

export interface RunQueueParts {
  state: ClientState
  leases: TaskControls
  agent: Pick<Agent, 'isReady'>
  copies: Pick<ServerCopies, 'ensureApplicationReady' | 'tell'>
  startRun: (task: DesktopTask, run: RunStart) => Promise<boolean>
  shown: {
    layout(): void
    publish(): void
    clearPreview(): void
    returnDetached(tabId: string): void
  }
  track: (event: string, details: object) => void
}

const SAME_SITE = '同一招聘网站上的另一个投递正在进行，它停下后会自动开始。'
const FULL = '同时进行的投递已达上限，前面的停下后会自动开始。'

/** Starts the runs that wait, in the order of the tasks. */
export function createRunQueue(parts: RunQueueParts) {
  const { state, leases, shown } = parts
  const preparations = createFlights(() => signedInUid(state))
  const dropQueued = createDropQueued(parts.copies)
  const holdQueued = createHoldQueued(parts.copies)

  const mayStart = (task: DesktopTask) =>
    ownsTask(state, task) &&
    task.pending.length > 0 &&
    task.epoch === null &&
    !leases.has(task.id) &&
    !task.stopping &&
    !task.archived &&
    !task.pending[0]?.splicing

  /** The line that tells why the task's page cannot be worked on yet. */
  function pageHindrance(task: DesktopTask): string | null {
    if (task.kind === 'conversation' && tabsOf(state, task.id).length === 0) return null
    const tab = taskTab(state, task)
    const { url = '', loadingMainFrame = true } = tab?.view.page ?? {}
    const isLoading = loadingMainFrame && !tab?.isReadable
    return isLoading || url === '' || url === 'about:blank' ? '正在打开招聘页面' : null
  }

  /** Which others the application waits for, in words for its user. */
  function othersAhead(task: DesktopTask): string | null {
    const running = [...state.tasks.values()].filter(
      ({ id, kind, epoch }) => kind === 'application' && epoch !== null && id !== task.id,
    )
    const host = hostOf(state, task)
    // Two agents on one site would work with the same login and drafts.
    if (running.some((other) => hostOf(state, other) === host)) return SAME_SITE
    return running.length >= state.preferences.maxConcurrent ? FULL : null
  }

  /** The workbench shows of an application what the server knows of it. */
  function waitBehind(task: DesktopTask, ahead: string): void {
    const isNews = task.attention !== ahead
    queueTask(task, '', ahead)
    if (!isNews || !task.serverTask) return
    void parts.copies.tell(task, { status: 'QUEUED' }).catch(() => {})
  }

  function prepare(task: DesktopTask): void {
    queueTask(task, task.serverTask ? '正在读取档案' : '正在登记投递任务')
    void preparations(task.id, async () => {
      try {
        await parts.copies.ensureApplicationReady(task)
        const tab = taskTab(state, task)
        if (tab) tab.isOutOfOrder = await showsServerFault(tab.view.page)
      } catch (error) {
        // The user may have stopped the task while it was prepared.
        if (task.pending.length > 0) dropQueued(task, messageOf(error))
      }
      drainQueue()
    })
  }

  function begin(task: DesktopTask, input: PendingInput): void {
    const tab = taskTab(state, task)
    if (tab) shown.returnDetached(tab.id)
    for (const { view } of tabsOf(state, task.id)) view.page.asleep = false
    task.pending = task.pending.slice(1)
    if (task.kind === 'conversation') task.browserUsed = false
    task.assetsPrepared = false
    if (currentTask(state) === task) shown.clearPreview()
    startTurn(task, leases.acquire(task.id), runProfileOf(task, input))
    changeMessages(task, ({ id }) => id === input.messageId, { delivery: 'consumed' })

    const isApplication = task.kind === 'application'
    const { width = 0, height = 0 } = tab?.view.bounds ?? {}
    const url = tabUrl(state, task)
    const run = runStart(task, input, {
      // Where it began leads to the job again, whatever the site shows by now.
      url: isApplication ? task.applicationUrl || url : '',
      title: taskTitle(task, url),
      viewport: width > 0 && height > 0 ? { width, height } : null,
    })
    void parts.startRun(task, run).then((hasBegun) => hasBegun || drainQueue())
    if (!isApplication) return
    const { brief, confirmation } = run
    const details = { taskId: task.id, brief, confirmation: confirmation !== null }
    parts.track('desktop_application_turn', details)
  }

  function visit(task: DesktopTask, input: PendingInput): void {
    const isApplication = task.kind === 'application'
    const tab = taskTab(state, task)
    const hindrance = pageHindrance(task)
    const ahead = isApplication ? othersAhead(task) : null
    const isPrepared = !isApplication || (task.serverTask && task.assetsPrepared)
    const hasFailed = tab?.error && !tab.view.page.loadingMainFrame
    // Only its user can tell then whether the site got it, and opening the page anew might send it again.
    const isSent = tab !== undefined && SubmissionGuard.of(tab.view.page).ownSending.isUnclear
    // Who writes themselves has seen the page.
    const isOut = tab?.isOutOfOrder && task.pending.every(({ brief }) => brief)
    // The next page is looked at, too.
    if (isOut) task.assetsPrepared = false
    // What was approved is no longer in a page that comes later.
    if (hasFailed && input.confirmation) dropQueued(task, NOT_APPROVED)
    else if ((hasFailed && !isSent) || isOut) holdQueued(task, PAGE_FAILED)
    else if (hindrance !== null) queueTask(task, hindrance)
    else if (ahead !== null) waitBehind(task, ahead)
    else if (isPrepared) begin(task, input)
    else prepare(task)
  }

  function drainQueue(): void {
    if (!parts.agent.isReady() || state.closing) return
    for (const task of state.tasks.values()) {
      const [input] = task.pending
      if (input && mayStart(task)) visit(task, input)
    }
    shown.layout()
    shown.publish()
  }

  return drainQueue
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))
