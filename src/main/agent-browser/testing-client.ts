import type { MayLead } from '@/platform/agent-pages'
import type { AppWindow, Shell, Size } from '@/platform/shell'
import { BrowserController } from '@/src/main/browser'
import { type GoOn, TaskControls } from '@/src/main/runs'
import { createTabs } from '@/src/main/tabs'
import { type ClientState, type DesktopTask, newTask, tabsOf, type TaskTab } from '@/src/main/tasks'
import { createAgentBrowser } from './agent-browser'
import type { RouterParts } from './command-router'

interface Given {
  shell: Shell
  window: AppWindow
  state: ClientState
  startApplication?: RouterParts['business']['startApplication']
  goOn?: Omit<GoOn, 'lookAgain'>
  mayLead?: MayLead
  /** Of a page. */
  size?: Size
}

/** As much of the client as agents' commands go through, over a window system of the test's choice. */
export function openTestClient({
  shell,
  window,
  state,
  startApplication,
  goOn,
  mayLead = async () => true,
  size = { width: 800, height: 600 },
}: Given) {
  const leases = new TaskControls()
  const shown = {
    layout() {
      for (const { id, taskId, view, viewport, captureBounds } of state.tabs.values()) {
        view.visible = id === state.tasks.get(taskId)?.activeTabId
        view.bounds = captureBounds ?? { x: 0, y: 0, ...size }
        if (!captureBounds) viewport.resize(view.bounds)
      }
    },
    publish: () => {},
    clearPreview: () => {},
    returnDetached: () => {},
  }
  const none = async () => {}
  const stopTask = async (id: string) => {
    leases.stop(id)
    for (const tab of tabsOf(state, id)) tab.controller.invalidate()
  }
  const tabs = createTabs({
    shell,
    window: () => window,
    state,
    configureSession: () => {},
    mayLead,
    createController: (...given) => new BrowserController(...given),
    leases,
    runs: { drainQueue: () => {}, stopTask, loseForm: () => {} },
    shown,
  })
  const { endpoint, executeBrowser } = createAgentBrowser({
    app: shell.app,
    mayLead,
    ...(goOn && { goOn }),
    windowBounds: () => window.bounds,
    state,
    leases,
    shown,
    tabs,
    demoUrl: () => '',
    shownTasks: () => [],
    business: {
      startApplication: startApplication ?? none,
      callAssistantTool: none,
      callServer: none,
      noteOnTask: none,
    },
  })
  const close = (tab: TaskTab) => void tabs.disposeTab(tab)
  const end = () => {
    for (const tab of state.tabs.values()) close(tab)
    endpoint.close()
  }

  const run = (kind: DesktopTask['kind'], url = '') => runAgain(newTask(state, { kind, url }))

  /** As after a start of the client, when no agent has looked at it yet. */
  async function reopen(url: string) {
    const task = newTask(state, { kind: 'application', url })
    return { task, tab: await tabs.createTab(url, task) }
  }

  function runAgain(task: DesktopTask) {
    const epoch = leases.acquire(task.id)
    Object.assign(task, { epoch, status: 'running' })
    const ask = (action: string, fields: object = {}) =>
      executeBrowser({ taskId: task.id, epoch, command: { action, ...fields } })
    return { task, ask }
  }

  return { run, runAgain, reopen, stopTask, close, end }
}
