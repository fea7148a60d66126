import { computed, ref, watch } from 'vue'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import { readJobId } from '@/web/features/job-hall/job-hall-query'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

/** The application by e-mail that stands over the hall while the address asks for one. */
export function useEmailComposer(address: HallAddress) {
  const user = useUserStore()
  const { track } = useTracking()

  /** Something is under way in it: nothing closes it, and the profile stays. */
  const isBusy = ref(false)
  const jobId = computed(() => readJobId(address.seen.value.query['emailJob']) ?? undefined)
  const draftId = computed(() => {
    const id = address.seen.value.query['emailDraft']
    return typeof id === 'string' ? id : undefined
  })
  const isAskedFor = computed(
    () =>
      user.isLoggedIn &&
      (jobId.value !== undefined ||
        draftId.value !== undefined ||
        address.seen.value.query['emailCompose'] === '1'),
  )

  watch(
    isAskedFor,
    (opened) => {
      if (!opened) return
      const metadata = { jobId: jobId.value, draftId: draftId.value, entry: 'job_hall' }
      void track({ eventType: TrackingEventType.EMAIL_COMPOSER_OPENED, metadata })
    },
    { immediate: true },
  )

  function close(): void {
    if (isBusy.value) return
    const {
      emailJob: _job,
      emailDraft: _draft,
      emailCompose: _compose,
      ...query
    } = address.seen.value.query
    address.closeTo(query)
  }

  const isOpen = computed({ get: () => isAskedFor.value, set: (open) => open || close() })
  return { isOpen, isBusy, jobId, draftId }
}
