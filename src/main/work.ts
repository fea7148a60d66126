import type { ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import type { BootRecord } from '@/src/boot-record'
import {
  createServer,
  createServerCopies,
  serverBase,
  type WorkbenchPage,
} from '@/src/main/account'
import { createAgent, packagedAgent, startProcess, workspaceAgent } from '@/src/main/agent'
import type { LaunchSettings } from '@/src/main/preferences'
import {
  createKeepAnswers,
  createKeepTold,
  createReviewRounds,
  createRunningTurn,
  createRunQueue,
  createStartRun,
  createStopTask,
  type TaskControls,
} from '@/src/main/runs'
import { busyDesktopTasks, type ClientState, type TaskFile } from '@/src/main/tasks'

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
  track: (event: string, details: object) => void
  /** The server no longer serves this version of the client. */
  onUpdateRequired: () => void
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
    onUpdateRequired: parts.onUpdateRequired,
  })
  const copies = createServerCopies({ state, server, workbench, dataRoot, publish })

  const agent = createAgent({
    state,
    source: boot.agentSource,
    launch: launcherOf(boot),
    shellVersion: boot.shellVersion,
    request: server.request,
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
  const startRun = createStartRun({ ...held, agent, server, copies, publish })
  const drainQueue = createRunQueue({ ...held, agent, copies, startRun, shown, track })
  const { keepAnswers, keepAgain } = createKeepAnswers({ state, server, publish })
  const turn = createRunningTurn({ state, agent, keepAnswers, drainQueue, publish })

  return {
    server,
    copies,
    agent,
    drainQueue,
    tellAgain: () => copies.tellAgain().then(keepAgain),
    stopTask: createStopTask({ ...held, agent, copies, shown }),
    turn,
    keepTold: createKeepTold({ state, server }),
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
