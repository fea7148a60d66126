import { setTimeout as sleep } from 'node:timers/promises'
import { SubmissionGuard } from '@/platform/agent-pages'
import { heldTask, type TaskControls } from '@/src/main/runs'
import {
  type ClientState,
  currentTask,
  type DesktopTask,
  ownsTask,
  type TaskTab,
  tabsOf,
  taskTab,
} from '@/src/main/tasks'
import { AgentAction, type AgentCommand, type TaskTabs } from '@/web/model/agents/agent-commands'
import { assertAgentAction } from '@/web/model/agents/agent-roles'
import { tellStart, tellStarts } from '@/web/model/applications/application-places'
import type { TaskEntry } from '@/web/model/client/desktop-state'

const LOADED_WITHIN = 15_000
const BETWEEN_LOOKS = 75
const MOST_STARTS = 20

/** One command of an agent, and the run that sends it. */
export interface AgentRequest {
  taskId: string
  epoch: string
  command: AgentCommand
}

type Operation = (command: AgentCommand, run: AgentRun) => Promise<unknown>
export interface AgentRun {
  task: DesktopTask
  epoch: string
}

export interface RouterParts {
  state: ClientState
  leases: Pick<TaskControls, 'assert'>
  tabs: {
    createTab(url: string, task: DesktopTask, options: { activate: boolean }): Promise<unknown>
    selectTab(id: string): void
    disposeTab(tab: TaskTab): void
  }
  shown: { layout: () => void; publish: () => void; clearPreview: () => void }
  /** The address at which the run's own tools reach its pages. */
  openEndpoint: (taskId: string, epoch: string) => Promise<string>
  /** Throws for a place to which neither the user nor the task's pages lead. */
  assertKnown: (url: string, task: DesktopTask) => Promise<void>
  /** Where people try the filling of a form; no agent's business. */
  demoUrl: () => string
  /** As the window lists them. */
  shownTasks: () => readonly TaskEntry[]
  /** What agents do beyond their pages. */
  business: {
    startApplication: Operation
    callAssistantTool: Operation
    callServer: Operation
    noteOnTask: Operation
  }
}

/** The one gate for everything an agent wants done outside itself. */
export function createCommandRouter(parts: RouterParts) {
  const { state, shown, business } = parts

  function show(): void {
    shown.layout()
    shown.publish()
  }

  function useBrowser(task: DesktopTask): void {
    task.browserUsed = true
    show()
  }

  async function openTab(task: DesktopTask, url: string): Promise<void> {
    await parts.tabs.createTab(url, task, { activate: currentTask(state) === task })
  }

  async function startApplications({ applications }: AgentCommand, run: AgentRun) {
    const isList = Array.isArray(applications) && applications.length > 0
    if (!isList || applications.length > MOST_STARTS) throw new Error('每次可分派 1–20 个岗位')
    const starts = await Promise.allSettled(
      applications.map((input: object) =>
        business.startApplication({ ...input, action: 'start_application' }, run),
      ),
    )
    return tellStarts(starts)
  }

  async function connect(_command: AgentCommand, { task, epoch }: AgentRun) {
    if (!taskTab(state, task) && task.initialUrl) await openTab(task, task.initialUrl)
    useBrowser(task)
    return { endpoint: await parts.openEndpoint(task.id, epoch) }
  }

  function ownTab(task: DesktopTask, id: unknown): TaskTab {
    const tab = state.tabs.get(String(id))
    if (tab?.taskId !== task.id) throw new Error('不能操作其他任务的标签页')
    return tab
  }

  function selectTab(task: DesktopTask, { id }: TaskTab): void {
    task.activeTabId = id
    if (state.selectedTaskId === task.id) parts.tabs.selectTab(id)
    else show()
  }

  function closeTab(task: DesktopTask, tab: TaskTab): void {
    if (tabsOf(state, task.id).length < 2) throw new Error('不能关闭本任务最后一个标签页')
    if (state.activeTabId === tab.id) shown.clearPreview()
    parts.tabs.disposeTab(tab)
    show()
  }

  async function manageTabs(command: AgentCommand, { task }: AgentRun): Promise<TaskTabs> {
    const { operation, url, id } = command
    useBrowser(task)
    if (operation === 'new') {
      if (typeof url !== 'string' || !url) throw new Error('请提供要打开的网页链接')
      await parts.assertKnown(url, task)
      await openTab(task, url)
    } else if (operation === 'select') selectTab(task, ownTab(task, id))
    else if (operation === 'close') closeTab(task, ownTab(task, id))
    return {
      active: task.activeTabId,
      tabs: tabsOf(state, task.id).map((tab) => {
        const { secrets } = SubmissionGuard.of(tab.view.page)
        return { id: tab.id, url: tab.url, title: secrets.hideIn(tab.title) }
      }),
    }
  }

  async function whenLoaded(tab: TaskTab, run: AgentRun): Promise<void> {
    const { page } = tab.view
    const start = performance.now()
    while (page.loadingMainFrame || ['', 'about:blank'].includes(page.url)) {
      parts.leases.assert(run.task.id, run.epoch)
      if (performance.now() - start > LOADED_WITHIN) {
        throw new Error('招聘网页仍在加载，请稍候后继续')
      }
      await sleep(BETWEEN_LOOKS)
    }
    if (tab.error) throw new Error('招聘网页加载失败，请刷新后继续')
  }

  async function usePage(command: AgentCommand, run: AgentRun): Promise<unknown> {
    const { task, epoch } = run
    useBrowser(task)
    const isDemo = task.initialUrl === parts.demoUrl()
    if (!taskTab(state, task) && task.initialUrl && !isDemo) await openTab(task, task.initialUrl)
    const tab = taskTab(state, task)
    if (!tab) {
      throw new Error(
        '尚未打开网页；纯咨询请使用 workspace，需要浏览时请先用 tabs new 打开用户指定网址',
      )
    }
    if (['observe', 'screenshot'].includes(command.action)) await whenLoaded(tab, run)
    tab.operationEpoch = epoch
    try {
      return await tab.controller.execute(command)
    } finally {
      tab.operationEpoch = null
    }
  }

  /** The account may have changed since the command came in. */
  const asOwner =
    (operate: Operation): Operation =>
    async (command, run) => {
      if (!ownsTask(state, run.task)) throw new Error('登录账户已经变化，任务已停止')
      return operate(command, run)
    }

  const operations: Record<AgentAction, Operation> = {
    application_status: async ({ id }) =>
      parts.shownTasks().filter((task) => task.kind === 'application' && (!id || task.id === id)),
    start_application: (command, run) => tellStart(business.startApplication(command, run)),
    start_applications: startApplications,
    coach_tool: business.callAssistantTool,
    cdp_connect: connect,
    agent_api: asOwner(business.callServer),
    task_hook: asOwner(business.noteOnTask),
    tabs: manageTabs,
    observe: usePage,
    screenshot: usePage,
    click: usePage,
    fill: usePage,
    select: usePage,
    scroll: usePage,
    press: usePage,
  }

  return async function executeBrowser(request: AgentRequest): Promise<unknown> {
    const { command, epoch } = request
    const task = heldTask(parts, request)
    assertAgentAction(task.kind, command.action)
    const action = AgentAction.safeParse(command.action).data
    if (!action) throw new Error('不支持的浏览器操作')
    return operations[action](command, { task, epoch })
  }
}
