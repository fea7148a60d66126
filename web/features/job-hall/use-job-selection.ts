import { computed, onActivated, watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { getJobDetail } from '@/web/features/jobs'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { HallAddress } from './hall-address'
import type { HallState } from './hall-state'
import { readJobId } from './job-hall-query'
import type { JobList } from './use-job-list'

/** The job whose details are shown, in step with the list and the address. */
export function useJobSelection(state: HallState, list: JobList, address: HallAddress) {
  const { jobs, listError, isLoading, selected, isSplit, isSheetOpen } = state
  const { track } = useTracking()

  const namedId = () => readJobId(address.seen.value.query['viewJob'])
  /** Asked for by the address, until the first list is there. */
  let pendingId = namedId()

  function show(job: HallJob): void {
    selected.value = job
    if (!isSplit.value) isSheetOpen.value = true
  }

  /** The user opens a card. */
  function open(job: HallJob): void {
    list.report(job, 'open')
    void track({ eventType: TrackingEventType.JOB_DETAIL_VIEWED, metadata: { jobId: job.id } })
    pendingId = null
    show(job)
  }

  async function openPending(): Promise<void> {
    const id = pendingId
    if (id === null) return
    try {
      // Listed, it comes with its match.
      const job = jobs.value.find((listed) => listed.id === id) ?? (await getJobDetail(id))
      if (pendingId === id && address.isCurrent()) show(job)
    } catch {
      // The list has made its own choice.
    } finally {
      if (pendingId === id) pendingId = null
      noteInAddress()
    }
  }

  const isShown = computed(() => isSplit.value || isSheetOpen.value)
  /**
   * On a phone only an open sheet belongs into a link: a reload would open it again. There it is a
   * step of its own, so that the way back leads out of it, not of the hall.
   */
  function noteInAddress(): void {
    if (pendingId !== null || !selected.value) return
    const viewJob = isShown.value ? String(selected.value.id) : undefined
    const isStep = isSheetOpen.value && namedId() === null
    void address.changeQuery((query) => ({ ...query, viewJob }), isStep)
  }

  /** The user closes the sheet. */
  function close(): void {
    const { viewJob: _, ...query } = address.seen.value.query
    if (namedId() === null) isSheetOpen.value = false
    else address.closeTo(query)
  }

  watch([jobs, listError], ([listed], [before]) => {
    const shown = listError.value ? [] : listed
    // Details stay until it is known whether their job is listed again.
    if (isLoading.value && shown.length === 0) return
    const same = shown.find(({ id }) => id === selected.value?.id)
    // A further page is no reason to leave a job that a link has led to.
    const hasGrown = before.length > 0 && listed.length > before.length && listed[0] === before[0]
    if (!same && hasGrown && selected.value) return
    selected.value = same ?? shown[0] ?? null
  })
  watch([selected, isShown], noteInAddress)
  watch(namedId, (id) => {
    if (isSplit.value || isSheetOpen.value === (id !== null)) return
    isSheetOpen.value = false
    pendingId = id
    void openPending()
  })
  // Behind another page the list may have changed with the profile.
  onActivated(noteInAddress)
  watch(isSplit, (split) => {
    if (split) isSheetOpen.value = false
  })

  return { open, openPending, close }
}
