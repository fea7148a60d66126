import type { Page } from '@/platform/shell'
import type { BootRecord, TrackEvent } from '@/src/boot-record'
import { serverBase, type WorkbenchPage } from '@/src/main/account'
import type { LaunchSettings } from '@/src/main/preferences'
import { type ClientState, signedInUid } from '@/src/main/tasks'
import { createSendUsage } from './send-usage'
import { createNativeTracker } from './usage-tracker'

export interface UsageParts {
  boot: Pick<BootRecord, 'shell' | 'agentSource'>
  settings: LaunchSettings
  state: ClientState
  workbench: WorkbenchPage
  page: () => Page | undefined
}

/** Reports to the collector that the web pages use, in the workbench page's name. */
export function createUsage({ boot, settings, state, workbench, page }: UsageParts): TrackEvent {
  const { app } = boot.shell
  const track = createNativeTracker({
    async identity() {
      const identity = await workbench.identity()
      return identity && { ...identity, uid: signedInUid(state) }
    },
    send: createSendUsage({
      base: serverBase(settings),
      version: app.version,
      userAgent: () => page()?.userAgent ?? app.defaultUserAgent,
      fetch: (...request) => fetch(...request),
    }),
    version: app.version,
    platform: process.platform,
  })
  return (event, details, options) =>
    track(event, { agentVersion: boot.agentSource.version, ...details }, options)
}
