import { ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import {
  createHallLoginActionUrl,
  type HallAction,
  readHallLoginAction,
} from '@/web/core/entry/hall-login-action'
import { showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallState } from '@/web/features/job-hall/hall-state'
import { getJobDetail } from '@/web/features/jobs'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { isEmailOnlyJob } from '@/web/model/jobs/job-vocabulary'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { readEntryContext } from './entry-context'

interface GuestParts {
  state: HallState
  address: HallAddress
  /** What goes on after a login. */
  filterByPreferences: () => Promise<void>
  saveFilters: () => Promise<void>
  track: (job: HallJob) => Promise<void>
}

/** Guests look at everything, and are asked to sign in when they act. Then the action goes on. */
export function useGuestEntry({ state, address, ...goOn }: GuestParts) {
  const user = useUserStore()
  const router = useRouter()
  const { track } = useTracking()
  const context = readEntryContext(address.seen.value.query, user.userInfo?.uid)

  /** Where the login leads, while its frame is open. */
  const loginTarget = ref<string | null>(null)

  function askToLogIn(reason: string, target: string, jobId?: number): void {
    const metadata = { reason, jobId, view: 'guest' }
    void track({ eventType: TrackingEventType.JOB_HALL_LOGIN_REQUIRED, metadata })
    loginTarget.value = target
  }

  async function requestLogin(action: HallAction, jobId?: number): Promise<void> {
    askToLogIn(action, createHallLoginActionUrl(address.seen.value.fullPath, action, jobId), jobId)
  }

  function emailTarget({ id, applyTypes }: HallJob): string {
    const metadata = { jobId: id, source: 'hall_apply', applyTypes }
    void track({ eventType: TrackingEventType.JOB_EMAIL_APPLY_CLICKED, metadata })
    const query = { ...address.seen.value.query, emailJob: String(id) }
    return router.resolve({ name: 'jobs', query }).fullPath
  }

  async function requestLoginToApply(job: HallJob): Promise<void> {
    const { id, brand, company, title } = job
    if (context === 'seo') {
      const metadata = { jobId: id, stage: 'guest' }
      void track({ eventType: TrackingEventType.SEO_HALL_APPLY_CLICKED, metadata })
    }
    const query = new URLSearchParams({
      from: 'seo_hall',
      intent: `${brand || company} · ${title}`,
    })
    const startPage = `/dashboard/apply-job/${id}?${query}`
    askToLogIn('apply', isEmailOnlyJob(job) ? emailTarget(job) : startPage, id)
  }

  function requestLoginForProfile(): void {
    const next = address.seen.value.fullPath
    const query = new URLSearchParams({ from: 'seo', intent: '设置求职档案', next })
    askToLogIn('profile', `/dashboard/profile?${query}`)
  }

  function closeLogin(): void {
    if (loginTarget.value === null) return
    loginTarget.value = null
    void track({
      eventType: TrackingEventType.SEO_PAGE_ACTION,
      label: 'hall-login-dismiss',
      metadata: { stage: 'login', view: 'hall' },
    })
  }

  async function followJob(jobId: number): Promise<boolean> {
    try {
      await goOn.track(await getJobDetail(jobId))
      return true
    } catch (error) {
      showFailure(error, '暂时无法读取岗位，请重试')
      return false
    }
  }

  async function goOnWith(action: HallAction, jobId?: number): Promise<boolean> {
    if (action === 'track') return jobId !== undefined && jobId > 0 && followJob(jobId)
    await (action === 'preferences' ? goOn.filterByPreferences() : goOn.saveFilters())
    return true
  }

  // Signing in, the frame tells all pages of it, and with the guest's hall the frame itself goes,
  // often before it has led anywhere: the login page goes on in its place. In a new document, since
  // the signed-in hall, which comes up here meanwhile, would write its own address.
  watch(
    () => user.account,
    (token) => {
      const redirect = loginTarget.value
      if (token && redirect) location.assign(`/auth?${new URLSearchParams({ redirect })}`)
    },
    { flush: 'sync' },
  )

  let hasResumed = false
  /** Goes on, once, with what a guest had wanted before the login. */
  async function resume(): Promise<void> {
    const uid = user.userInfo?.uid
    const { query } = address.seen.value
    if (hasResumed || !address.isCurrent() || !uid || !('hallAction' in query)) return
    hasResumed = true
    const wanted = readHallLoginAction(query, uid)
    void address.changeQuery(
      ({ hallAction: _action, hallJob: _job, hallTicket: _ticket, ...others }) => others,
    )
    if (!wanted || !(await goOnWith(wanted.action, wanted.jobId))) return
    const metadata = { reason: wanted.action, jobId: wanted.jobId }
    void track({ eventType: TrackingEventType.JOB_HALL_ACTION_RESUMED, metadata })
  }
  // Who is signed in may be known only after the list is there.
  watch(
    () => user.userInfo?.uid,
    (uid) => void (uid && state.isReady.value && resume()),
  )

  let wasSeen = false
  watch([state.isReady, state.isLoading, state.listError], ([isReady, isLoading, error]) => {
    if (wasSeen || context !== 'seo' || !isReady || isLoading || error) return
    wasSeen = true
    const metadata = { count: state.total.value }
    void track({ eventType: TrackingEventType.SEO_HALL_VIEWED, metadata })
  })

  return {
    /** Where the visitor came from; stays the same as long as the page lives. */
    context,
    loginTarget,
    closeLogin,
    requestLogin,
    requestLoginToApply,
    requestLoginForProfile,
    resume,
  }
}

export type GuestEntry = ReturnType<typeof useGuestEntry>
