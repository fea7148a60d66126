import { watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

/**
 * Records once for each task how long its user waited for the browser. `mode`: how it is shown, by the
 * desktop client itself or by one of the viewer's ways.
 */
export function useFirstReady(
  taskId: () => string | undefined,
  ready: () => boolean,
  mode: () => string = () => 'native',
): void {
  const { track } = useTracking()
  let since = Date.now()
  let isRecorded = false
  watch(taskId, () => {
    since = Date.now()
    isRecorded = false
  })
  watch(
    () => (ready() ? taskId() : undefined),
    (id) => {
      if (id === undefined || isRecorded) return
      isRecorded = true
      const metadata = { taskId: id, mode: mode(), elapsedMs: Date.now() - since }
      void track({ eventType: TrackingEventType.APPLICATION_BROWSER_FIRST_READY, metadata })
    },
    { immediate: true },
  )
}
