import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import {
  experimentVariantFor,
  waitForExperimentRuntime,
} from '@/web/core/experiments/experiment-runtime'
import { failureText, tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { listJobs } from '@/web/features/jobs'
import { useProfileStore } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import {
  isNextJobsEligible,
  nextJobsExperimentKey,
  nextJobsFallbackVariant,
  nextJobsPhase,
  pickSameDirectionJobs,
  taskNeedsUser,
} from './next-jobs-rules'

const NO_PROFILE = '原任务档案已删除，请先在档案中心选择可用档案，再到岗位大厅继续投递'
const UNREADABLE_PROFILE = '无法读取原任务档案，请在档案中心确认后再试'

/** Jobs like that of the user's first application, and the way to apply for several at once. */
export function useNextJobs(task: () => ApplicationTask) {
  const store = useTasksStore()
  const user = useUserStore()
  const profiles = useProfileStore()
  const router = useRouter()
  const { track } = useTracking()

  const uid = () => user.userInfo?.uid
  const isEligible = computed(
    () => store.hasLoaded && isNextJobsEligible(task(), store.tasks, uid()),
  )
  const findChoice = () =>
    experimentVariantFor(
      nextJobsExperimentKey,
      String(uid()),
      'control',
      'show',
      nextJobsFallbackVariant,
    )

  const fold = ref<'open' | 'closed' | null>(null)
  const needsUser = computed(() => taskNeedsUser(task()))
  const isShown = computed(() => isEligible.value && findChoice().variant === 'show')
  const isExpanded = computed(
    () => isShown.value && (fold.value ? fold.value === 'open' : !needsUser.value),
  )

  const loading = ref(false)
  const continuing = ref(false)
  const error = ref('')
  const jobs = shallowRef<HallJob[]>([])
  const selected = ref<number[]>([])
  const ofTask = createFence(() => task().id)
  // Whoever has left the page is not led on from it.
  onScopeDispose(() => void ofTask.enter())

  function report(
    action: 'enroll' | 'view' | 'collapse' | 'continue' | 'more',
    more: Record<string, unknown> = {},
  ): void {
    const { variant, trackExposure } = findChoice()
    if (!trackExposure) return
    const experiment = { id: nextJobsExperimentKey, variant }
    const metadata = { experiment, action, taskId: task().id, phase: nextJobsPhase(task()) }
    void track({
      eventType: TrackingEventType.TASK_NEXT_JOBS,
      metadata: { ...metadata, ...more },
    })
  }

  const enrolled = new Set<string>()
  watch(
    () => isEligible.value && task().id,
    async (id) => {
      if (!id || enrolled.has(id)) return
      await waitForExperimentRuntime(250)
      if (!isEligible.value || task().id !== id || enrolled.has(id)) return
      enrolled.add(id)
      report('enroll')
    },
    { immediate: true },
  )

  async function load(): Promise<void> {
    const { jobPosition } = task()
    if (jobs.value.length > 0 || loading.value || !jobPosition) return
    const isCurrent = ofTask.enter()
    loading.value = true
    error.value = ''
    try {
      const query = {
        q: jobPosition.slice(0, 100),
        profile: 'off',
        // The newest job that names the direction somewhere in its text may be of another.
        sort: 'relevance',
        size: 20,
      } as const
      const { items } = await listJobs(query)
      if (isCurrent()) jobs.value = pickSameDirectionJobs(items, task(), store.tasks)
    } catch (failure) {
      if (isCurrent()) error.value = tellInPlace(failure, '暂时无法读取同方向岗位，请稍后再试。')
    }
    if (isCurrent()) loading.value = false
  }

  watch(
    () => task().id,
    () => {
      fold.value = null
      loading.value = false
      continuing.value = false
      error.value = ''
      jobs.value = []
      selected.value = []
    },
  )
  // Whoever is choosing goes on; a list that was only opened makes room for what waits.
  watch(needsUser, (needed) => {
    if (needed && selected.value.length === 0) fold.value = null
  })
  watch([isExpanded, () => task().id], ([expanded]) => void (expanded && load()), {
    immediate: true,
  })

  const viewed = new Set<string>()
  watch([isExpanded, jobs], () => {
    const { id } = task()
    if (!isExpanded.value || jobs.value.length === 0 || viewed.has(id)) return
    viewed.add(id)
    report('view', { jobs: jobs.value.length, needsUser: needsUser.value })
  })

  function toggle(): void {
    if (isExpanded.value) report('collapse')
    fold.value = isExpanded.value ? 'closed' : 'open'
  }

  function select(id: number, isTicked: boolean): void {
    // The list stays open to whoever is choosing, also when the agent needs them.
    fold.value = 'open'
    const others = selected.value.filter((one) => one !== id)
    selected.value = isTicked ? [...others, id] : others
  }

  /** Leads to the list of tasks, where the user starts them after one more look. */
  async function proceed(): Promise<void> {
    if (selected.value.length === 0 || continuing.value) return
    continuing.value = true
    error.value = ''
    const isCurrent = ofTask.join()
    const { profileId, jobPosition } = task()
    try {
      if (!profileId) throw new Error(NO_PROFILE)
      await profiles.fetchProfiles()
      if (!isCurrent()) return
      const isReady = await profiles.switchProfile(profileId)
      if (!isCurrent()) return
      if (!isReady) throw new Error(UNREADABLE_PROFILE)
      report('continue', { selected: selected.value.length })
      await router.push({
        name: 'apply',
        query: {
          jobIds: selected.value.join(','),
          from: 'task-continuation',
          intent: `${jobPosition} · 同方向岗位`,
        },
      })
    } catch (failure) {
      if (isCurrent()) error.value = failureText(failure, '暂时无法继续，请重试')
    }
    if (isCurrent()) continuing.value = false
  }

  return {
    isShown,
    isExpanded,
    isPutOff: computed(() => !isExpanded.value && needsUser.value && fold.value === null),
    loading,
    continuing,
    error,
    jobs,
    selected,
    toggle,
    select,
    proceed,
    noteMore: () => report('more'),
  }
}
