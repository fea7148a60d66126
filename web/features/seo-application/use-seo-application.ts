import { computed, onMounted, provide, ref, shallowRef, watch } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { keepChosenResume } from '@/web/core/entry/kept-resume'
import {
  assignSeoApplyOrderVariant,
  seoApplyOrderExperimentId,
} from '@/web/core/entry/seo-product-continuation'
import {
  experimentVariantFor,
  waitForExperimentRuntime,
} from '@/web/core/experiments/experiment-runtime'
import { failureText } from '@/web/core/failure'
import { isAcceptedResumeFile, resumeFileTypesLabel } from '@/web/core/resume-file-types'
import { useUserStore } from '@/web/core/session/user-store'
import { getDeviceId } from '@/web/core/tracking/device-id'
import {
  type SeoEmbedFlow,
  seoApplyOrderKey,
  seoJobSelection,
  seoProductFlowKey,
} from '@/web/core/tracking/seo-embed'
import { getPublicJob } from '@/web/features/jobs'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'
import { isWebsiteApplyJob } from '@/web/model/jobs/job-vocabulary'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { useContinuation } from './use-continuation'
import { useStepReports, type ViewStep } from './use-step-reports'

const LARGEST = 10_485_760

/** The one-click application in a frame of a public job page, up to its hand-over to the workbench. */
export function useSeoApplication(flow: SeoEmbedFlow) {
  const { jobId, preview } = flow
  const user = useUserStore()
  const held = computed(() => {
    const selection = seoJobSelection.value.value
    return selection?.jobId === jobId ? selection : null
  })
  const reports = useStepReports(jobId, () => held.value)
  const continuation = useContinuation(flow, reports)
  const { error, proceed } = continuation

  provide(
    seoApplyOrderKey,
    computed(() => held.value?.experiment ?? null),
  )
  provide(seoProductFlowKey, true)

  const job = shallowRef<HallJobDetail | null>(null)
  const isLoading = ref(true)
  const step = ref<ViewStep>(preview ? 'preview' : 'prepare')
  const canApply = computed(
    () => job.value !== null && job.value.status === 'open' && isWebsiteApplyJob(job.value),
  )

  const assignOrder = () =>
    experimentVariantFor(
      seoApplyOrderExperimentId,
      getDeviceId(),
      'auth_first',
      'resume_first',
      assignSeoApplyOrderVariant,
    )
  const isLoginFirst = computed(
    () => (held.value?.experiment?.variant ?? assignOrder().variant) === 'auth_first',
  )

  watch(step, (now) => reports.report(now))
  function show(next: ViewStep): void {
    if (step.value === next) reports.report(next)
    else step.value = next
  }

  function start(): void {
    if (user.isLoggedIn && canApply.value) {
      show('login')
      void proceed()
      return
    }
    if (!user.isLoggedIn && canApply.value && !held.value) {
      const { variant, trackExposure } = assignOrder()
      const experiment = trackExposure ? { id: seoApplyOrderExperimentId, variant } : null
      seoJobSelection.select(jobId, null, false, experiment)
      if (experiment) reports.note(TrackingEventType.SEO_APPLY_ORDER_EXPOSURE)
    }
    show(!user.isLoggedIn && isLoginFirst.value ? 'login' : 'prepare')
  }

  async function load(startsItself = true): Promise<void> {
    isLoading.value = true
    error.value = ''
    try {
      const [found] = await Promise.all([getPublicJob(jobId), waitForExperimentRuntime(250)])
      job.value = found
      if (startsItself && preview) reports.report('preview')
      else if (startsItself) start()
    } catch (failure) {
      const isRefusal = failure instanceof ApiError && failure.kind === 'refused'
      error.value = failureText(failure, isRefusal ? '岗位暂时无法加载，请重试' : '岗位加载失败')
    } finally {
      isLoading.value = false
    }
  }

  /** Why a file can't be the résumé. */
  function refuse(file: File): string | null {
    if (!isAcceptedResumeFile(file)) {
      reports.report('resume_rejected', 'format')
      return `支持 ${resumeFileTypesLabel()}`
    }
    if (file.size <= LARGEST) return null
    reports.report('resume_rejected', 'size')
    return '简历不能超过 10 MB'
  }

  function choose(file: File): void {
    continuation.forgetUpload()
    seoJobSelection.select(jobId, file)
    void keepChosenResume(jobId, file)
    error.value = ''
    reports.report('resume_selected')
  }

  function goOn(): void {
    if (user.isLoggedIn) void proceed()
    else step.value = 'login'
  }
  function goOnWithout(): void {
    continuation.forgetUpload()
    seoJobSelection.select(jobId, null, true)
    void keepChosenResume(jobId, null)
    goOn()
  }

  watch(
    () => user.account,
    (_, before) => {
      if (!before) return
      seoJobSelection.clear()
      continuation.forgetUpload()
      step.value = 'login'
    },
  )
  onMounted(async () => {
    const isHeld = user.isLoggedIn && held.value !== null
    await load(!isHeld)
    if (isHeld && canApply.value) await proceed()
  })

  return {
    ...continuation,
    file: computed(() => held.value?.file ?? null),
    job,
    isLoading,
    step,
    canApply,
    isLoginFirst,
    start,
    load,
    refuse,
    choose,
    goOn,
    goOnWithout,
  }
}
