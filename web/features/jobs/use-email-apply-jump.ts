import { useRoute, useRouter } from 'vue-router'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

/** Opens a job's application by e-mail, which stands over the job hall. */
export function useEmailApplyJump() {
  const route = useRoute()
  const router = useRouter()
  const { track } = useTracking()

  /** `source` names what was pressed. */
  return async ({ id, applyTypes }: Pick<HallJob, 'id' | 'applyTypes'>, source: string) => {
    const metadata = { jobId: id, source, applyTypes }
    void track({ eventType: TrackingEventType.JOB_EMAIL_APPLY_CLICKED, metadata })
    const path = '/dashboard/jobs'
    // In the hall the list behind stays as it is.
    const kept = route.path === path ? route.query : {}
    await router.push({ path, query: { ...kept, emailJob: String(id) } })
  }
}
