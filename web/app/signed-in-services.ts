import { defineComponent, onUnmounted } from 'vue'
import { reportNotificationPresence } from '@/web/core/session/user-api'
import { useUserStore } from '@/web/core/session/user-store'
import { getBrowserRegions, reportRegionLatency } from '@/web/features/tasks/browser-region-api'
import { keepKeyboardPlace } from '@/web/ui/keep-keyboard-place'
import { startActivityHeartbeat } from './activity-heartbeat'
import { measureRegionLatency } from './region-latency'

const loadRegions = async () => (await getBrowserRegions()).regions

/** What runs in the background of every page, for as long as one login lasts. */
export default defineComponent(() => {
  const user = useUserStore()
  // Without the samples the server chooses by itself.
  measureRegionLatency(loadRegions, reportRegionLatency).catch(() => {})
  const stopHeartbeat = startActivityHeartbeat(document, async (ping, signal) => {
    // A legacy account may only use its settings.
    if (user.userInfo?.legacyAccountOwnerUid) return
    await reportNotificationPresence(ping, signal)
  })
  onUnmounted(stopHeartbeat)
  onUnmounted(keepKeyboardPlace())
  return () => null
})
