import type { ServerCopies } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import {
  type ClientState,
  closeTask,
  currentTab,
  currentTask,
  type DesktopTask,
  finishedTask,
  ownsTask,
  signedInUid,
  stopTurn,
  tabsOf,
  type TaskTab,
  tabUrl,
} from '@/src/main/tasks'
import { createFlights } from '@/web/model/single-flight'
import type { RunWitnesses } from './end-run'
import type { TaskControls } from './leases'
import { restReporter } from './report-rest'

export interface StopTaskParts {
  state: ClientState
  leases: TaskControls
  agent: Pick<Agent, 'send'>
  copies: Pick<ServerCopies, 'tell'>
  shown: { layout(): void; publish(): void }
}

/** Hands the task's pages to the user. Until the worker confirms, the task takes nothing new. */
export function createStopTask({ state, leases, agent, copies, shown }: StopTaskParts) {
  return async function stopTask(taskId: string): Promise<void> {
    const task = state.tasks.get(taskId)
    if (!task || finishedTask(task)) return
    leases.stop(task.id)
    const reportRest = restReporter(copies, task)
    stopTurn(task)
    for (const tab of tabsOf(state, task.id)) tab.controller.invalidate()
    reportRest({ stopped: true })
    agent.send({ type: 'stop', taskId })
    // The page lay hidden below its picture while the agent had it.
    shown.layout()
    shown.publish()
  }
}

export interface TaskEndingParts {
  state: ClientState
  agent: Pick<Agent, 'send'>
  copies: Pick<ServerCopies, 'close'>
  witnesses: RunWitnesses
  stopTask: (taskId: string) => Promise<void>
  tabs: { disposeTab(tab: TaskTab): void }
  shown: { layout(): void; publish(): void; clearPreview(): void }
  drainQueue: () => void
  savePreferences: () => void
  select: (task: DesktopTask | null) => void
  track: (event: string, details: object) => void
  log: (text: string) => void
}

/** How tasks are ended; asked twice, one is ended once. */
export function createEndTask(parts: TaskEndingParts) {
  const { state, agent, copies, witnesses, shown } = parts
  const endings = createFlights(() => signedInUid(state))

  async function closeOnServer(task: DesktopTask): Promise<void> {
    try {
      await copies.close(task)
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error)
      parts.log(`关闭服务端任务失败：${text}`)
    }
  }

  async function finishTask(id: string): Promise<void> {
    const task = state.tasks.get(id)
    if (!ownsTask(state, task)) throw new Error('任务不存在或属于其他登录账户')
    const isShown = currentTask(state) === task || currentTab(state)?.taskId === id
    const url = tabUrl(state, task)
    if (finishedTask(task)) agent.send({ type: 'stop', taskId: id })
    else await parts.stopTask(id)
    if (task.kind === 'application') {
      await witnesses.recorder?.finish(task)
      // The user does not wait for the server: the task ends here whatever it answers.
      void closeOnServer(task)
      parts.track('desktop_application_closed', { taskId: id, status: task.status })
    }
    for (const tab of tabsOf(state, id)) parts.tabs.disposeTab(tab)
    closeTask(task, url)
    if (isShown) leaveTask(task)
    parts.drainQueue()
    shown.layout()
    shown.publish()
  }

  function leaveTask({ kind }: DesktopTask): void {
    const { preferences } = state
    parts.select(null)
    preferences.browserOpen = false
    preferences.applicationDetail = false
    if (kind === 'application') {
      preferences.assistantTab = 'applications'
      preferences.bucket = 'finished'
    }
    parts.savePreferences()
  }

  return (id: string) => endings(id, () => finishTask(id))
}
