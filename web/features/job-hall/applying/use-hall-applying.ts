import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { ApiError } from '@/web/core/api/api-error'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { showFailure } from '@/web/core/failure'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { GuestEntry } from '@/web/features/job-hall/guests/use-guest-entry'
import type { HallState } from '@/web/features/job-hall/hall-state'
import { jobLinkQueries } from '@/web/features/job-hall/job-hall-query'
import { recommendationAttributionQuery, useEmailApplyJump } from '@/web/features/jobs'
import { positionApi } from '@/web/features/positions'
import { isProfileReady, useProfileStore } from '@/web/features/profiles'
import { launchApplicationTask, useTasksStore } from '@/web/features/tasks'
import { positionDraftFromJob } from '@/web/model/applications/position'
import { serverErrorCodes } from '@/web/model/error-codes'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { isWebsiteApplyJob } from '@/web/model/jobs/job-vocabulary'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { latestTaskByUrl, normalizeTaskUrl, positionKeys } from './application-records'

interface ApplyingParts {
  state: HallState
  guests: GuestEntry
}

/** Why a job could not be applied for although the list had it. */
export interface NotCreated {
  job: HallJob
  reason: string
}

const keysOf = ({ id, url, company, title }: HallJob) =>
  positionKeys({ jobId: id, url, companyName: company, title })

/** Applying for jobs and following them, and what has become of it so far. */
export function useHallApplying({ state, guests }: ApplyingParts) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const tasks = useTasksStore()
  const onboarding = useOnboardingStore()
  const router = useRouter()
  const jumpToEmail = useEmailApplyJump()
  const { track: record } = useTracking()

  /** Whether a job was applied for is not known yet. */
  const isTaskListLoading = ref(user.isLoggedIn)
  const applyingIds = reactive(new Set<number>())
  /** Applied for from here, before their tasks are listed. */
  const createdIds = reactive(new Set<number>())
  watch(
    () => profiles.currentProfileId,
    () => createdIds.clear(),
  )
  const trackedKeys = reactive(new Set<string>())
  const notCreated = shallowRef<NotCreated | null>(null)
  /** The button from which an application has just set off. */
  const departure = shallowRef<{ from: Element | null } | null>(null)

  const tasksByUrl = computed(() => {
    const profileId = profiles.currentProfileId
    if (!user.isLoggedIn || profileId === null) return latestTaskByUrl([])
    return latestTaskByUrl(tasks.tasks.filter((task) => task.profileId === profileId))
  })
  const taskOf = ({ url }: HallJob) => tasksByUrl.value.get(normalizeTaskUrl(url))
  const isApplied = (job: HallJob) => {
    const task = taskOf(job)
    return task ? task.status !== 'CLOSED' : createdIds.has(job.id)
  }
  const isTracked = (job: HallJob) => keysOf(job).some((key) => trackedKeys.has(key))
  const noteTracked = (keys: string[]) => keys.forEach((key) => trackedKeys.add(key))

  let hasToAskAgain = false
  async function loadTracked(): Promise<void> {
    hasToAskAgain = false
    try {
      for (const position of await positionApi.list(undefined, { silent: true })) {
        noteTracked(positionKeys(position))
      }
    } catch {
      // Until then following such a job again finds the position that is there.
      hasToAskAgain = true
    }
  }
  watch(state.jobs, () => void (hasToAskAgain && loadTracked()))

  /** To be called once, when the page is there. */
  async function start(): Promise<void> {
    if (!user.isLoggedIn) return
    void loadTracked()
    await tasks.loadTasks().catch(() => {})
    isTaskListLoading.value = false
  }

  /** Puts the job on the progress board; it stays there even if nothing else comes of it. */
  async function follow(job: HallJob) {
    const recommendation = state.attributions.value.get(job.id)
    const draft = positionDraftFromJob(job, 'job_hall')
    const { id } = await positionApi.track({
      body: { ...draft, ...(recommendation && { recommendation }) },
    })
    noteTracked(keysOf(job))
    return {
      ...(id !== undefined && { positionId: id }),
      ...(recommendation && { recommendation }),
    }
  }

  /** The agent fills in sites only. */
  function applyElsewhere(job: HallJob): void {
    if (job.applyTypes.includes('email')) void jumpToEmail(job, 'hall_apply')
    else toast.error('这个岗位没有网申入口，请按招聘公告的方式投递')
  }

  function noteClick({ id }: HallJob, profileId: number | null): void {
    if (guests.context !== 'seo') return
    const { progress } = onboarding
    const stage = progress && !progress.completedAt ? 'first' : 'returning'
    const metadata = { jobId: id, profileId, stage }
    void record({ eventType: TrackingEventType.SEO_HALL_APPLY_CLICKED, metadata })
  }

  async function openStartPage({ id }: HallJob, profileId: number | null): Promise<void> {
    state.isSheetOpen.value = false
    const query = {
      from: guests.context === 'seo' ? 'seo_hall' : 'job_hall',
      ...recommendationAttributionQuery(state.attributions.value.get(id), profileId),
    }
    await router.push({ name: 'apply-job', params: { jobId: id }, query })
  }

  function announce({ company, title }: HallJob, taskId: string, isHere: boolean): void {
    const description = `${company} · ${title}，任务已保存，开始、需要回复或完成时会提醒，你可以继续挑选岗位。`
    const open = () =>
      isHere
        ? findWorkbenchBridge()?.showApplication?.(taskId)
        : router.push({ name: 'apply-detail', params: { id: taskId } })
    const action = { label: '查看进度', run: () => void open() }
    toast.info('已加入 AI自动网申', { id: `task-${taskId}`, description, action })
  }

  async function create(job: HallJob, profileId: number, from: Element | null): Promise<void> {
    const { id, mode } = await launchApplicationTask({
      ...(await follow(job)),
      url: job.url,
      background: true,
      profileId,
    })
    departure.value = { from }
    if (profiles.currentProfileId === profileId) createdIds.add(job.id)
    announce(job, id, mode === 'desktop')
  }

  function tellFailure(job: HallJob, error: unknown): void {
    if (error instanceof ApiError && error.code === serverErrorCodes.JOB_NOT_OPEN) {
      const reason = error.serverMessage || '暂时无法确认该岗位可投递，请稍后重试。'
      notCreated.value = { job, reason }
    } else {
      showFailure(error, '创建投递任务失败')
    }
  }

  async function startApplication(job: HallJob, click?: Event): Promise<void> {
    if (isTaskListLoading.value || applyingIds.has(job.id) || isApplied(job)) return
    if (!job.url) {
      toast.error('这个岗位没有网申链接，无法自动投递')
      return
    }
    const profileId = profiles.currentProfileId
    const from = click?.currentTarget instanceof Element ? click.currentTarget : null
    applyingIds.add(job.id)
    notCreated.value = null
    noteClick(job, profileId)
    try {
      const isReady = await isProfileReady(profileId)
      if (isReady && profileId !== null) await create(job, profileId, from)
      else await openStartPage(job, profileId)
    } catch (error) {
      tellFailure(job, error)
    } finally {
      applyingIds.delete(job.id)
    }
  }

  /** Hands the job to the agent. `click` tells where the paper plane sets off. */
  async function apply(job: HallJob, click?: Event): Promise<void> {
    if (!user.isLoggedIn) await guests.requestLoginToApply(job)
    else if (isWebsiteApplyJob(job)) await startApplication(job, click)
    else applyElsewhere(job)
  }

  async function addToBoard(job: HallJob): Promise<void> {
    try {
      await follow(job)
      const metadata = { jobId: job.id, view: 'recommended' }
      void record({ eventType: TrackingEventType.JOB_SAVED, metadata })
      toast.success('已加入求职进度')
    } catch (error) {
      showFailure(error, '加入进度失败')
    }
  }

  /** Follows the job on the progress board, where one that is there already is shown. */
  async function track(job: HallJob): Promise<void> {
    if (!user.isLoggedIn) await guests.requestLogin('track', job.id)
    else if (isTracked(job)) await router.push({ name: 'job-status' })
    else await addToBoard(job)
  }

  /** Leaves the notice for other open jobs: of the same employer, or of the same kind. */
  function showOthers(): void {
    const job = notCreated.value?.job
    if (!job) return
    notCreated.value = null
    state.isSheetOpen.value = false
    const name = job.brand || job.company
    const { company, direction } = jobLinkQueries(job)
    const isCompanyShown = state.filters.companies.join() === name
    void router.replace({ name: 'jobs', query: isCompanyShown ? direction : company })
    toast.info(isCompanyShown ? '已为你筛出同方向在招岗位' : `已为你筛出${name}其他在招岗位`)
  }

  return {
    start,
    isTaskListLoading,
    applyingIds,
    createdIds,
    departure,
    notCreated,
    taskOf,
    isApplied,
    isTracked,
    apply,
    track,
    showOthers,
  }
}

export type HallApplying = ReturnType<typeof useHallApplying>
