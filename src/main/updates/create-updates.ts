import { join } from 'node:path'
import type { AppWindow, MenuItem, Page } from '@/platform/shell'
import type { BootRecord } from '@/src/boot-record'
import { hasLibraries } from '@/src/main/agent'
import type { LaunchSettings } from '@/src/main/preferences'
import { hasUnsavedText, unsavedTextQuestion } from '@/src/main/shutdown'
import { busyDesktopTasks, type ClientState } from '@/src/main/tasks'
import { openInSystem } from '@/src/main/views'
import type { WorkbenchSource } from '@/src/main/workbench'
import { createInstallerSource } from './installer-source'
import { createAppUpdater } from './installer-updater'
import { createReleaseSource } from './release-source'
import { showInMenu, updateEntries } from './update-menu'
import { createUpdatePrompt } from './update-prompt'
import { createWorkbenchUpdater, type WorkbenchUpdater } from './workbench-updater'

export interface UpdatesParts {
  boot: BootRecord
  settings: LaunchSettings
  state: ClientState
  leases: { readonly owners: readonly string[] }
  window: () => AppWindow | null
  /** The client's own pages, in which its user writes. */
  pages: () => Page[]
  track: (event: string, details: object) => void
}

/** All that is new: installers, and workbenches with their agents. */
export interface Updates {
  /** Entries of the application menu. */
  readonly menu: readonly MenuItem[]
  /** The server has refused this version. */
  required: () => void
  /** An agent has failed. In a damaged installation only a new installer helps. */
  agentFailed: () => void
  /** Begins to look for what is newer than this workbench. */
  start: (workbench: WorkbenchSource, activateIdle: () => Promise<void>) => void
  /** The window has come to the front. */
  focused: () => void
  /** The client begins to quit: no dialog comes any more. */
  stop: () => void
  /** The client has ended its work. */
  end: () => void
}

/** Null where the client can't replace itself, or would not know whom to trust. */
function findInstallers({ shell, appConfig, releaseKey, dataRoot }: BootRecord) {
  const { updateUrl, channel = 'stable' } = appConfig
  if (!updateUrl || !releaseKey || !shell.installer) return null
  return createInstallerSource({
    feed: updateUrl,
    client: { version: shell.app.version, channel, key: releaseKey },
    folder: join(dataRoot, 'installer-update'),
    installer: shell.installer,
    fetch: (...request) => fetch(...request),
  })
}

export function createUpdates({
  boot,
  settings,
  state,
  leases,
  window,
  pages,
  track,
}: UpdatesParts): Updates {
  const { shell, agentSource } = boot
  const { downloadUrl } = boot.appConfig
  const includesAgent = agentSource.enabled
  const prompt = createUpdatePrompt({
    dialogs: shell.dialogs,
    window,
    isClosing: () => state.closing,
  })
  const installer = createAppUpdater({
    source: findInstallers(boot),
    downloadUrl,
    prompt,
    busy: () => leases.owners.length,
    openDownloadPage: (url) => openInSystem(shell, url),
    mayLeavePages: async () =>
      !(await hasUnsavedText(pages())) || (await prompt(unsavedTextQuestion('重启'))) === 0,
    restart() {
      shell.app.quit()
      // Tasks that cannot be saved keep the client open.
      if (state.closing) shell.app.relaunch()
    },
    track: (details) => track('desktop_client_update', details),
    downloadCompleted: (details) => track('desktop_installer_download_completed', details),
    now: Date.now,
  })
  let workbench: WorkbenchUpdater | null = null

  return {
    menu: updateEntries(includesAgent, () => workbench),
    required: () => void installer.required(),
    agentFailed() {
      if (boot.standalone && !hasLibraries(boot.builtAgent)) void installer.required()
    },
    start(source, activateIdle) {
      workbench = createWorkbenchUpdater({
        source: includesAgent ? createReleaseSource(source, agentSource, activateIdle) : source,
        includesAgent,
        prompt,
        busy: () => busyDesktopTasks(state, leases.owners),
        installer,
        onChange: (update) => showInMenu(shell.menu, update),
        track: (details) => track('desktop_workbench_update', details),
        log: (text) => console.error(text),
        now: Date.now,
      })
      // The client's own tests choose their moment.
      if (settings.isAutomated) return
      installer.start()
      workbench.start()
    },
    focused() {
      installer.focused()
      workbench?.focus()
    },
    stop: () => workbench?.stop(),
    end: () => installer.stop(),
  }
}
