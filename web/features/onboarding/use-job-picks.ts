import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { showFailure } from '@/web/core/failure'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { usePoller } from '@/web/core/use-poller'
import { isAppliedFor, trackRecommendationEvent } from '@/web/features/job-hall'
import { fetchRecommendations, recommendationAttributionQuery } from '@/web/features/jobs'
import { positionApi } from '@/web/features/positions'
import { isProfileReady } from '@/web/features/profiles'
import { launchApplicationTask, useTasksStore } from '@/web/features/tasks'
import { positionDraftFromJob } from '@/web/model/applications/position'
import type { HallJob } from '@/web/model/jobs/hall-job'
import type { RecommendationAttribution } from '@/web/model/jobs/recommendation'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { pickJobs } from './picked-jobs'

const MOST_RETRIES = 6

/** A few jobs that suit the profile, each a press away from its application. */
export function useJobPicks(profileId: number) {
  const router = useRouter()
  const tasks = useTasksStore()
  const onboarding = useOnboardingStore()
  const { track } = useTracking()

  const recommended = shallowRef<readonly HallJob[]>([])
  const runId = ref<string>()
  /** What the server had to loosen. */
  const notice = ref('')
  const applyingId = ref<number | null>(null)
  /** Whoever has applied for one finds the next in its place. */
  const jobs = computed(() =>
    pickJobs(
      recommended.value.filter(
        (job) => job.id === applyingId.value || !isAppliedFor(job, profileId, tasks.tasks),
      ),
    ),
  )

  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())
  let retries = 0
  async function load(): Promise<boolean> {
    try {
      const reply = await fetchRecommendations({ profileId }, leaving.signal)
      runId.value = reply.runId
      notice.value = reply.notice ?? ''
      recommended.value = reply.items
      return (
        pickJobs(reply.items).length > 0 ||
        reply.status !== 'generating' ||
        ++retries > MOST_RETRIES
      )
    } catch {
      // The other ways to a job stand beside.
      return true
    }
  }
  usePoller(load, { every: 1_200, immediate: true }).start()

  const stopCounting = watch(jobs, ({ length: count }) => {
    if (count === 0) return
    stopCounting()
    const metadata = { count, runId: runId.value }
    void track({ eventType: TrackingEventType.ONBOARDING_JOB_PICKS_VIEWED, metadata })
  })

  function attributionOf({ id: jobId }: HallJob): RecommendationAttribution | undefined {
    const position = jobs.value.findIndex(({ id }) => id === jobId)
    if (!runId.value || position < 0) return undefined
    return { runId: runId.value, jobId, position, order: 'recommended' }
  }

  function report(job: HallJob, event: 'impression' | 'open'): void {
    const attribution = attributionOf(job)
    if (attribution) trackRecommendationEvent({ ...attribution, event })
  }

  function noteClick(job: HallJob, action: 'open' | 'apply'): void {
    const position = attributionOf(job)?.position ?? -1
    const metadata = { jobId: job.id, position, action, runId: runId.value }
    void track({ eventType: TrackingEventType.ONBOARDING_JOB_PICK_CLICKED, metadata })
    report(job, 'open')
  }

  const openStartPage = (job: HallJob) =>
    router.push({
      name: 'apply-job',
      params: { jobId: job.id },
      query: {
        from: 'onboarding_prepared',
        ...recommendationAttributionQuery(attributionOf(job), profileId),
      },
    })

  async function create(job: HallJob): Promise<void> {
    const recommendation = attributionOf(job)
    const draft = positionDraftFromJob(job, 'job_hall')
    const { id: positionId } = await positionApi.track({ body: { ...draft, recommendation } })
    const { id, mode } = await launchApplicationTask({
      url: job.url,
      positionId,
      profileId,
      recommendation,
    })
    if (mode === 'desktop') await findWorkbenchBridge()?.showApplication?.(id)
    else await router.push({ name: 'apply-detail', params: { id } })
  }

  return {
    jobs,
    notice,
    runId,
    applyingId,
    noteSeen: (job: HallJob) => report(job, 'impression'),
    async open(job: HallJob): Promise<void> {
      noteClick(job, 'open')
      await openStartPage(job)
    },
    async apply(job: HallJob): Promise<void> {
      if (applyingId.value !== null) return
      applyingId.value = job.id
      noteClick(job, 'apply')
      // The application goes on without it.
      onboarding.update({ action: 'choose_route', route: 'jobs' }).catch(() => {})
      try {
        if (await isProfileReady(profileId)) await create(job)
        else await openStartPage(job)
      } catch (error) {
        showFailure(error, '创建投递任务失败')
        // It may have closed: the next one takes its place.
        await load()
      } finally {
        applyingId.value = null
      }
    },
  }
}
