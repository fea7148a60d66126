import type { ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import type { BootRecord } from '@/src/boot-record'
import {
  createServer,
  createServerCopies,
  serverBase,
  type WorkbenchPage,
} from '@/src/main/account'
import {
  type Agent,
  type CommandRequest,
  createAgent,
  installedAgent,
  packagedAgent,
  startProcess,
  workspaceAgent,
} from '@/src/main/agent'
import type { LaunchSettings } from '@/src/main/preferences'
import {
  createEndRun,
  createReviewRounds,
  createRunningTurn,
  createRunQueue,
  createStartRun,
  heldTask,
  type RunWitnesses,
  type TaskControls,
} from '@/src/main/runs'
import { busyDesktopTasks, type ClientState, type TaskFile } from '@/src/main/tasks'
import { assertAgentAction } from '@/web/model/agent-roles'
import type { TaskEntry } from '@/web/model/desktop-state'

export interface WorkParts {
  boot: BootRecord
  settings: LaunchSettings
  state: ClientState
  leases: TaskControls
  workbench: WorkbenchPage
  taskFile: TaskFile
  shown: {
    layout: () => void
    publish: () => void
    clearPreview: () => void
    returnDetached: (tabId: string) => void
  }
  /** As the window lists them. */
  shownTasks: () => TaskEntry[]
  witnesses: RunWitnesses
  track: (event: string, details: object) => void
}

/** The agent, the runs it is given and what the server is told of them. */
export function createWork(parts: WorkParts) {
  const { boot, settings, state, leases, workbench, taskFile, shown, track } = parts
  const { shell, dataRoot } = boot
  const { publish } = shown
  const held = { state, leases }

  const server = createServer({
    base: serverBase(settings),
    version: shell.app.version,
    userAgent: () => shell.app.defaultUserAgent,
    token: () => workbench.token(),
    fetch: (...request) => fetch(...request),
    onUpdateRequired: () => {},
  })
  const copies = createServerCopies({ state, server, workbench, dataRoot, publish })

  const drainQueue = () => queue()
  const { endRun, abandonRuns } = createEndRun({ ...parts, copies, drainQueue })
  const agent: Agent = createAgent({
    state,
    source: installedAgent(boot.builtAgent),
    launch: launcherOf(boot),
    shellVersion: '',
    carryOut: createCarryOut(parts),
    request: server.request,
    runs: { endRun, abandonRuns, drainQueue },
    busyTasks: () => busyDesktopTasks(state, leases.owners),
    publish,
    relaunch() {
      taskFile.persist(true)
      state.closing = true
      shell.app.relaunch()
      shell.app.exit(0)
    },
    track,
  })
  const startRun = createStartRun({ ...held, agent, server, copies, publish, drainQueue })
  const queue = createRunQueue({ ...held, agent, copies, startRun, shown, track })
  const turn = createRunningTurn({ state, agent, drainQueue, publish })

  return {
    server,
    copies,
    agent,
    drainQueue,
    turn,
    pollReviewRounds: createReviewRounds({
      state,
      server,
      dataRoot,
      saveTasks: () => taskFile.persist(true),
      drainQueue,
      publish,
    }),
  }
}
export type Work = ReturnType<typeof createWork>

/** What the job assistant may do; the client does not act on pages yet, and tells agents so. */
function createCarryOut({ state, leases, workbench, shownTasks }: WorkParts) {
  return async ({ command, ...run }: CommandRequest): Promise<unknown> => {
    const { kind } = heldTask({ state, leases }, run)
    const { action, id, name, args } = command
    assertAgentAction(kind, action)
    if (action === 'application_status') {
      return shownTasks().filter((task) => task.kind === 'application' && (!id || task.id === id))
    }
    if (action !== 'coach_tool') throw new Error('桌面客户端暂不支持这项操作')
    if (!/^[a-z_]+$/.test(String(name))) throw new Error('不支持的助手工具')
    const route = `/desktop-agent/tools/${String(name)}`
    return workbench.call({ method: 'POST', route, body: args })
  }
}

function launcherOf({ shell, dataRoot, repoRoot, standalone }: BootRecord) {
  return (folder: string, revision: string): ChildProcess | null => {
    const path = standalone ? packagedAgent(folder) : workspaceAgent(repoRoot)
    if (path === null) return null
    const { VANDU_DESKTOP_NODE_BIN: runtime } = process.env
    return startProcess({
      path,
      runtime: (!standalone && runtime) || shell.app.executablePath,
      env: {
        ...process.env,
        VANDU_DESKTOP_AGENT_HOME: join(dataRoot, 'agent-home'),
        ...(standalone && { VANDU_DESKTOP_AGENT_REVISION: revision }),
      },
    })
  }
}
