import type { AppConfig } from '@/src/boot-record'
import { PRODUCTION_API, WORKBENCH_ORIGIN, WORKBENCH_URL } from '@/src/main/workbench'

/** What this launch works with; nothing of it changes while the client runs. */
export interface LaunchSettings {
  workbenchUrl: string
  workbenchOrigin: string
  /** The installed workbench under the client's own scheme, which fills the window. */
  isShared: boolean
  backendApi: string
  /** Where new workbench copies come from. */
  workbenchRemote: string | undefined
  /** The client's own tests drive it. */
  isAutomated: boolean
  initialUrl: string | undefined
  /** What any page may open of this computer. */
  ownSites: readonly string[]
}

export function readLaunchSettings(
  config: AppConfig,
  env: Readonly<Record<string, string | undefined>>,
): LaunchSettings {
  const workbenchUrl = env.VANDU_DESKTOP_WEB_URL || config.webUrl || WORKBENCH_URL
  const { protocol, origin } = new URL(workbenchUrl)
  const isShared = protocol === 'vandu:'
  return {
    workbenchUrl,
    workbenchOrigin: isShared ? WORKBENCH_ORIGIN : origin,
    isShared,
    backendApi: env.VANDU_DESKTOP_API_BASE || config.apiBase || PRODUCTION_API,
    // Set to nothing it switches downloads off.
    workbenchRemote: (env.VANDU_DESKTOP_WORKBENCH_REMOTE ?? config.workbenchRemote) || undefined,
    isAutomated: env.VANDU_DESKTOP_TEST === '1',
    initialUrl: env.VANDU_DESKTOP_INITIAL_URL || undefined,
    ownSites: (env.LANZHOU_OWN_SITES ?? '').split(',').map((site) => site.trim()),
  }
}
