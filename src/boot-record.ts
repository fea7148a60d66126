import type { Shell } from '@/platform/shell'
import type { SnapshotManifest } from '@/src/releases'

/** What the packaging step writes beside the installed program. */
export interface AppConfig {
  /** Of releases: "stable", unless it says "test". */
  readonly channel?: string | undefined
  /** Feeds that `npm run release` writes: of agents with the main process's code, … */
  readonly agentRemote?: string | undefined
  /** … of workbenches, … */
  readonly workbenchRemote?: string | undefined
  /** … and of installers. */
  readonly updateUrl?: string | undefined
  /** The page where people download an installer themselves. */
  readonly downloadUrl?: string | undefined
  readonly webUrl?: string | undefined
  readonly apiBase?: string | undefined
}

/** Decides which signed release of the agent, and of the main process's code with it, runs. */
export interface SnapshotSource {
  /** Newer ones may come. */
  readonly enabled: boolean
  readonly cacheRoot: string
  /** "bundled" for the installer's own files without a release of their own. */
  readonly version: string
  readonly manifest: Partial<SnapshotManifest> & { version: string }
  /** Checks the snapshot in use once more, marks it as starting and answers its folder. */
  beginBoot(): string
  /** Its agent is ready. */
  confirmBoot(): void
  /** The client ends without a fault before that. */
  abandonBoot(): void
  /** Rejects the snapshot in use for good; false when there was nothing to fall back from. */
  rollback(): boolean
  /** The folder of the main process's code; null when the installer's own is in use. */
  readonly shellRoot: string | null
  readonly shellVersion: string | null
  /** Switches to a download that brings the main process's code of this version. */
  activatePending(shellVersion: string | null): boolean
  /** Looks for a newer release and downloads it. Fails when the feed can't be read or trusted. */
  refresh(): Promise<SnapshotRefresh>
}

export interface SnapshotRefresh {
  status: 'disabled' | 'needs-app-update' | 'current' | 'ready'
  version: string
}

export type SnapshotEvent =
  | { action: 'agent_downloaded' | 'agent_activated'; version: string; revision: string }
  | { action: 'agent_rollback'; version: string; activeVersion: string }

/** Answers whether the server has taken the event. */
export type TrackEvent = (
  event: string,
  details: object,
  options?: { eventId?: string; anonymous?: boolean },
) => Promise<boolean>

/** Counts a new installation, once. */
export interface InstallActivation {
  report(track: TrackEvent): Promise<boolean>
}

/** What the launcher settled before the main process's own code was loaded. */
export interface BootRecord {
  readonly shell: Shell
  readonly appConfig: AppConfig
  /** The launcher's own folder. */
  readonly installDir: string
  /** The folder that the main process's code and pages were loaded from. */
  readonly shellRoot: string
  /** Of the code that runs, whatever the source chooses later; null for the installer's own. */
  readonly shellVersion: string | null
  /** The installer's agent. */
  readonly builtAgent: string
  /** A packaged client; without it the agent and the workbench are those of the workspace. */
  readonly standalone: boolean
  readonly repoRoot: string
  readonly dataRoot: string
  /** The public half (PEM) of the key that signs releases; null where none was installed. */
  readonly releaseKey: string | null
  readonly agentSource: SnapshotSource
  readonly installActivation: InstallActivation
  /** Takes the source's events from now on. */
  readonly setTrack: (track: (event: SnapshotEvent) => void) => void
}

declare global {
  var __vanduBoot: BootRecord | undefined
}
