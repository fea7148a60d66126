import { watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType } from '@/web/model/usage-event-names'

/** Records once for each task how long its user waited for the browser. */
export function useFirstReady(taskId: () => string | undefined, ready: () => boolean): void {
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
      const metadata = { taskId: id, mode: 'native', elapsedMs: Date.now() - since }
      void track({ eventType: TrackingEventType.APPLICATION_BROWSER_FIRST_READY, metadata })
    },
    { immediate: true },
  )
}
