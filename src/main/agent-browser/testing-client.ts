import type { AppWindow, Shell } from '@/platform/shell'
import { BrowserController } from '@/src/main/browser'
import { TaskControls } from '@/src/main/runs'
import { createTabs } from '@/src/main/tabs'
import { type ClientState, type DesktopTask, failQueued, newTask, tabsOf } from '@/src/main/tasks'
import { createAgentBrowser } from './agent-browser'
import type { RouterParts } from './command-router'

interface Given {
  shell: Shell
  window: AppWindow
  state: ClientState
  startApplication?: RouterParts['business']['startApplication']
}

/** As much of the client as agents' commands go through, over a window system of the test's choice. */
export function openTestClient({ shell, window, state, startApplication }: Given) {
  const leases = new TaskControls()
  const shown = {
    layout() {
      for (const { view, viewport, captureBounds } of state.tabs.values()) {
        view.bounds = captureBounds ?? { x: 0, y: 0, width: 800, height: 600 }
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
    createController: (...given) => new BrowserController(...given),
    leases,
    runs: { drainQueue: () => {}, dropQueued: failQueued, stopTask },
    shown,
  })
  const { endpoint, executeBrowser } = createAgentBrowser({
    app: shell.app,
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
  const end = () => {
    for (const tab of state.tabs.values()) void tabs.disposeTab(tab)
    endpoint.close()
  }

  function run(kind: DesktopTask['kind'], url = '') {
    const task = newTask(state, { kind, url })
    const epoch = leases.acquire(task.id)
    Object.assign(task, { epoch, status: 'running' })
    const ask = (action: string, fields: object = {}) =>
      executeBrowser({ taskId: task.id, epoch, command: { action, ...fields } })
    return { task, ask }
  }

  return { run, stopTask, end }
}
