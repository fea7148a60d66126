import { useRoute } from 'vue-router'
import { useUserStore } from '@/web/core/session/user-store'
import { readSeoContinuation } from '@/web/core/tracking/seo-continuation'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { UsageEventName } from '@/web/model/usage/usage-event-names'

/** Whether the user came from the public site, and the events of their way. */
export function usePublicVisit() {
  const route = useRoute()
  const user = useUserStore()
  const tracking = useTracking()
  return {
    isFromPublicSite: (): boolean =>
      route.query['from'] === 'seo' || 'seoJourneyId' in readSeoContinuation(user.userInfo?.uid),
    track: (eventType: UsageEventName, metadata: Record<string, unknown>, value?: number): void =>
      void tracking.track({ eventType, metadata, ...(value !== undefined && { value }) }),
  }
}
