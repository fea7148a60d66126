import { useDocumentVisibility } from '@vueuse/core'
import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import { sanitizeDashboardPath } from '@/web/core/entry/dashboard-path'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType, type UsageEventName } from '@/web/model/usage/usage-event-names'

/** Records that a to-do was seen: once when it comes into view and again when it changes there. */
export function useTodoExposureTracking(
  visible: MaybeRefOrGetter<boolean>,
  metadata: MaybeRefOrGetter<Record<string, unknown> | null>,
  eventType: UsageEventName = TrackingEventType.APPLICATION_TODO_EXPOSURE,
): void {
  const { track } = useTracking()
  const page = useDocumentVisibility()
  const seen = () => {
    const isSeen = toValue(visible) && page.value === 'visible'
    const facts = isSeen ? toValue(metadata) : null
    return facts && JSON.stringify(facts)
  }
  watch(
    seen,
    (facts) => {
      if (facts) void track({ eventType, metadata: JSON.parse(facts) as Record<string, unknown> })
    },
    { immediate: true, flush: 'post' },
  )
}

/** The earlier page to go back to, when it is another one of the dashboard. */
export const safeDashboardReturnPath = (path: unknown, currentPath: string): string | null =>
  path === currentPath ? null : sanitizeDashboardPath(path)
