import { computed, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import type { GuestEntry } from '@/web/features/job-hall/guests/use-guest-entry'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallState } from '@/web/features/job-hall/hall-state'
import { positionApi } from '@/web/features/positions'
import { useProfileStore } from '@/web/features/profile'
import { useTasksStore } from '@/web/features/tasks'
import type { HallJob } from '@/web/model/hall-job'
import { positionDraftFromJob } from '@/web/model/position'
import type { ApplicationTask } from '@/web/model/task'
import { toast } from '@/web/ui/toast'

interface ApplyingParts {
  state: HallState
  address: HallAddress
  guests: GuestEntry
}

/** Applying for jobs and following them, and what has become of it so far. */
export function useHallApplying({ state, guests }: ApplyingParts) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const tasks = useTasksStore()
  const router = useRouter()

  /** Whether a job was applied for is not known yet. */
  const isTaskListLoading = ref(user.isLoggedIn)
  const applyingIds = reactive(new Set<number>())
  const trackedIds = reactive(new Set<number>())

  const tasksByUrl = computed(
    () =>
      new Map(
        tasks.tasks
          .filter(({ profileId }) => profileId === profiles.currentProfileId)
          .map((task) => [task.url, task]),
      ),
  )
  const taskOf = ({ url }: HallJob): ApplicationTask | undefined => tasksByUrl.value.get(url)
  const isApplied = (job: HallJob) => (taskOf(job)?.status ?? 'CLOSED') !== 'CLOSED'
  const isTracked = ({ id }: HallJob) => trackedIds.has(id)

  async function start(): Promise<void> {
    if (!user.isLoggedIn) return
    const positions = positionApi.list().catch(() => [])
    await tasks.loadTasks()
    isTaskListLoading.value = false
    for (const { jobId } of await positions) if (jobId) trackedIds.add(jobId)
  }

  async function follow(job: HallJob) {
    const recommendation = state.attributions.value.get(job.id)
    const position = await positionApi.track({
      body: { ...positionDraftFromJob(job, 'job_hall'), recommendation },
    })
    trackedIds.add(job.id)
    return { positionId: position.id, recommendation }
  }

  async function apply(job: HallJob): Promise<void> {
    if (!user.isLoggedIn) {
      await guests.requestLoginToApply(job)
      return
    }
    if (isTaskListLoading.value || applyingIds.has(job.id) || isApplied(job)) return
    applyingIds.add(job.id)
    try {
      const { title, company, url } = job
      const from = await follow(job)
      const request = { ...from, url, title: `${company} · ${title}`, background: true }
      await tasks.launchApplicationTask(request)
      toast.info('已加入 AI自动网申', { description: `${company} · ${title}` })
    } catch (error) {
      showFailure(error, '创建投递任务失败')
    } finally {
      applyingIds.delete(job.id)
    }
  }

  async function track(job: HallJob): Promise<void> {
    if (!user.isLoggedIn) {
      await guests.requestLogin('track', job.id)
      return
    }
    try {
      if (isTracked(job)) {
        await router.push({ name: 'job-status' })
        return
      }
      await follow(job)
      toast.success('已加入求职进度')
    } catch (error) {
      showFailure(error, '加入进度失败')
    }
  }

  return { start, isTaskListLoading, applyingIds, taskOf, isApplied, isTracked, apply, track }
}

export type HallApplying = ReturnType<typeof useHallApplying>
