import { reportNotificationPresence } from '@/web/core/session/user-api'
import type { useUserStore } from '@/web/core/session/user-store'
import { getBrowserRegions, reportRegionLatency } from '@/web/core/tasks/browser-region-api'
import { startActivityHeartbeat } from './activity-heartbeat'
import { measureRegionLatency } from './region-latency'

const loadRegions = async () => (await getBrowserRegions()).result.regions

/** What runs in the background for one login. Answers how to stop it. */
export function startSignedInServices(user: ReturnType<typeof useUserStore>): () => void {
  // Without the samples the server chooses by itself.
  measureRegionLatency(loadRegions, reportRegionLatency).catch(() => {})
  return startActivityHeartbeat(document, async (ping, signal) => {
    // A legacy account may only use its settings.
    if (user.userInfo?.legacyAccountOwnerUid) return
    await reportNotificationPresence(ping, signal)
  })
}
