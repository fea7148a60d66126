import type { SnapshotSource } from '@/src/boot-record'
import type { WorkbenchSource } from '@/src/main/workbench'

export type UpdateStatus = 'disabled' | 'needs-app-update' | 'current' | 'downloaded' | 'ready'

/** Where newer versions come from. */
export interface UpdateSource {
  /** What runs now. */
  readonly version: string
  /** Looks for something newer and downloads it. */
  refresh(): Promise<{ status: UpdateStatus; version?: string }>
}

/**
 * Workbench and agent as one source: one check finds both, one restart brings both, and a failure of
 * one never hides what is new of the other.
 */
export function createReleaseSource(
  workbench: Pick<WorkbenchSource, 'version' | 'refresh'>,
  agent: Pick<SnapshotSource, 'version' | 'refresh'>,
  /** Lets an agent that has done nothing yet give way to its successor at once. */
  activateIdle: () => Promise<void>,
): UpdateSource {
  const newest = { workbench: workbench.version, agent: agent.version }
  const inUse = () => `${workbench.version}:${agent.version}`

  return {
    get version() {
      return inUse()
    },
    async refresh() {
      const found = await Promise.allSettled([workbench.refresh(), agent.refresh()])
      const [ofWorkbench, ofAgent] = found
      if (ofWorkbench.status === 'fulfilled' && ofWorkbench.value.status !== 'needs-app-update') {
        newest.workbench = versionOf(ofWorkbench.value) ?? workbench.version
      }
      if (ofAgent.status === 'fulfilled') {
        newest.agent = versionOf(ofAgent.value) ?? agent.version
        await activateIdle()
      }
      const version = `${newest.workbench}:${newest.agent}`
      if (version !== inUse()) return { status: 'ready', version }
      const needsInstaller = found.some(
        (one) => one.status === 'fulfilled' && one.value.status === 'needs-app-update',
      )
      if (needsInstaller) return { status: 'needs-app-update', version }
      const failure = found.find((one) => one.status === 'rejected')
      if (failure) throw failure.reason
      return { status: 'current', version }
    },
  }
}

const versionOf = (result: { status: UpdateStatus; version?: string }) => result.version
