import { type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { isOnboardingTargetSkipped } from '@/web/core/session/onboarding-target'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { JobEntryState } from './entry-rules'
import type { EntryVisit, JobEntryOptions } from './entry-visit'
import type { EntryResume } from './use-entry-resume'
import type { EntryTarget } from './use-entry-target'

interface EntryReportsParts {
  options: JobEntryOptions
  visit: EntryVisit
  target: EntryTarget
  files: EntryResume
  state: Ref<JobEntryState>
}

/** Usage events about what the user found on the page. */
export function useEntryReports({ options, visit, target, files, state }: EntryReportsParts): void {
  const route = useRoute()
  const onboarding = useOnboardingStore()
  const { track } = visit
  const { job, loading, loadError, profile } = target
  const { resume, checking } = files

  function noteView(): void {
    if (job.value && visit.findContinuation()) {
      const stage = options.onboardingProfile ? 'product_profile' : 'application_confirm'
      track(TrackingEventType.SEO_TARGET_RESUMED, { stage, view: route.path })
    }
    const ownData = profile.value?.hasData ? 'profile' : 'none'
    track(TrackingEventType.JOB_ENTRY_VIEWED, {
      state: state.value,
      resume: resume.value ? 'file' : ownData,
      firstLaunch: isOnboardingTargetSkipped(onboarding.progress),
      from: visit.from,
    })
  }

  const isShown = () => !loading.value && !checking.value && Boolean(job.value || loadError.value)
  watch(isShown, noteView, { once: true })

  watch(
    () => resume.value && `${resume.value.id} ${resume.value.parseStatus}`,
    () => {
      if (!resume.value) return
      const { id: materialId, parseStatus: status } = resume.value
      track(TrackingEventType.JOB_ENTRY_RESUME_STATUS, { materialId, status })
    },
  )
}
