import { computed, ref, watch } from 'vue'
import {
  experimentVariantFor,
  waitForExperimentRuntime,
} from '@/web/core/experiments/experiment-runtime'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { HallState } from '@/web/features/job-hall/hall-state'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { isWebsiteApplyJob } from '@/web/model/jobs/job-vocabulary'
import { experimentBucket } from '@/web/model/usage/experiment'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { HallApplying } from './use-hall-applying'

const EXPERIMENT = 'job-hall-first-step-non-seo-20261110'

const firstStepVariant = (userId: string) =>
  experimentBucket(EXPERIMENT, userId) < 500 ? 'control' : 'guide'

interface FirstStepParts {
  state: HallState
  applying: HallApplying
  /** Where the visitor came from. */
  context: string | undefined
}

/** Helps new users, half of them for now, to their first application. */
export function useFirstStep({ state, applying, context }: FirstStepParts) {
  const user = useUserStore()
  const onboarding = useOnboardingStore()
  const { track } = useTracking()
  const isDismissed = ref(false)

  const isNew = () => onboarding.progress !== null && !onboarding.progress.completedAt
  function findChoice() {
    const uid = user.userInfo?.uid
    if (!uid || context === 'seo') return null
    return experimentVariantFor(EXPERIMENT, String(uid), 'control', 'guide', firstStepVariant)
  }

  const company = computed(() => {
    const [name, ...others] = state.filters.companies
    return others.length === 0 ? name : undefined
  })
  const topJob = computed(() =>
    state.jobs.value.find(
      (job) =>
        job.status === 'open' &&
        job.recruitType !== 'social' &&
        isWebsiteApplyJob(job) &&
        job.url &&
        !applying.isApplied(job),
    ),
  )
  const isWanted = computed(
    () =>
      isNew() &&
      applying.createdIds.size === 0 &&
      state.jobs.value.length > 0 &&
      findChoice()?.variant === 'guide',
  )
  // It stays above the jobs that it stood above: whoever goes on to the next one presses no other.
  const isCalledFor = ref(false)
  watch(
    [isWanted, state.jobs],
    ([wanted, jobs], [, before]) => {
      if (wanted || jobs !== before) isCalledFor.value = wanted
    },
    { immediate: true },
  )

  function report(action: 'enroll' | 'apply_top' | 'dismiss'): void {
    const choice = findChoice()
    if (!choice || (action === 'enroll' && !choice.trackExposure)) return
    const enrolment = {
      experiment: { id: EXPERIMENT, variant: choice.variant },
      from: context,
      company: state.filters.companies.length > 0,
      total: state.total.value,
    }
    const metadata = { action, ...(action === 'enroll' && enrolment) }
    void track({ eventType: TrackingEventType.JOB_HALL_FIRST_STEP, metadata })
  }

  let isEnrolled = false
  watch([state.isLoading, state.jobs, () => onboarding.progress], async () => {
    const isListed = !state.isLoading.value && state.jobs.value.length > 0
    if (isEnrolled || !isListed || !isNew() || !findChoice()) return
    isEnrolled = true
    // The operators may have settled the experiment.
    await waitForExperimentRuntime(250)
    if (isNew()) report('enroll')
  })

  return {
    isShown: computed(() => isCalledFor.value && !isDismissed.value),
    company,
    topJob,
    isApplying: computed(
      () =>
        topJob.value !== undefined &&
        (applying.isTaskListLoading.value || applying.applyingIds.has(topJob.value.id)),
    ),
    async apply(job: HallJob, click: Event): Promise<void> {
      report('apply_top')
      await applying.apply(job, click)
    },
    dismiss(): void {
      isDismissed.value = true
      report('dismiss')
    },
  }
}
