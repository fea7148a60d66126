import type { Shell } from '@/platform/shell'

/** What the packaging step writes beside the installed program. */
export interface AppConfig {
  readonly channel?: string | undefined
  readonly agentRemote?: string | undefined
  readonly webUrl?: string | undefined
  readonly apiBase?: string | undefined
  readonly workbenchRemote?: string | undefined
  readonly updateUrl?: string | undefined
  readonly downloadUrl?: string | undefined
}

/** What the launcher settled before the main process's own code was loaded. */
export interface BootRecord {
  readonly shell: Shell
  readonly appConfig: AppConfig
  /** The launcher's own folder. */
  readonly installDir: string
  /** The folder that the main process's code and pages were loaded from. */
  readonly shellRoot: string
  /** The installer's agent. */
  readonly builtAgent: string
  /** A packaged client; without it the agent and the workbench are those of the workspace. */
  readonly standalone: boolean
  readonly repoRoot: string
  readonly dataRoot: string
}

declare global {
  var __vanduBoot: BootRecord | undefined
}
