import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { ApiError } from '@/web/core/api/api-error'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import type { StillCurrent } from '@/web/core/fence'
import { seoFlowVersion } from '@/web/core/tracking/seo-embed'
import { positionApi } from '@/web/features/positions'
import { useProfileStore } from '@/web/features/profiles'
import { saveContact } from '@/web/features/quick-profile'
import { launchApplicationTask, type LaunchResult, mayHaveStarted } from '@/web/features/tasks'
import { positionDraftFromJob } from '@/web/model/applications/position'
import { serverErrorCodes } from '@/web/model/error-codes'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { EntryVisit, JobEntryOptions } from './entry-visit'
import type { EntryResume } from './use-entry-resume'
import type { EntryTarget } from './use-entry-target'
import type { EntryWorkbench } from './use-entry-work'

interface EntryLaunchParts {
  options: JobEntryOptions
  visit: EntryVisit
  target: EntryTarget
  files: EntryResume
  run: EntryWorkbench['run']
  taskReady: (path: string) => void
}

const isJobClosed = (failure: unknown) =>
  failure instanceof ApiError && failure.code === serverErrorCodes.JOB_NOT_OPEN

/** Starts the application for the job, once. */
export function useEntryLaunch({
  options,
  visit,
  target: { job, profileId },
  files: { resume, contact, known },
  run,
  taskReady,
}: EntryLaunchParts) {
  const router = useRouter()
  const profiles = useProfileStore()
  const { track } = visit

  const isRefused = ref(false)
  /** The task may exist although nobody said so. */
  const isUncertain = ref(false)
  const isLaunched = ref(false)

  async function saveChangedContact(): Promise<void> {
    const id = profileId.value
    if (!id) return
    const name = contact.name.trim()
    const phone = contact.phone.trim()
    if (name === known.name && phone === known.phone) return
    await saveContact(id, { name, phone })
    Object.assign(known, { name, phone })
    const facts = { profileId: id, mode: 'necessary', fieldCount: 2 }
    track(TrackingEventType.JOB_ENTRY_PROFILE_SAVED, facts)
    await profiles.fetchProfiles()
  }

  async function openTask({ id, mode }: LaunchResult): Promise<void> {
    if (mode === 'desktop') {
      await findWorkbenchBridge()?.showApplication?.(id)
      return
    }
    if (options.inline) {
      taskReady(`/dashboard/apply/${id}`)
      return
    }
    const handedOver = visit.findContinuation()
    const failure = await router.replace({ name: 'apply-detail', params: { id } })
    if (failure || !handedOver) return
    const { experiment } = handedOver
    const step = { step: 'task_opened', flowVersion: seoFlowVersion }
    track(TrackingEventType.SEO_INLINE_STEP, { ...step, ...(experiment && { experiment }) })
  }

  /** `confirmProfile`: tells the onboarding of a newcomer who applies. */
  async function launch(confirmProfile: () => Promise<void>): Promise<void> {
    const chosen = job.value
    if (!chosen) return
    const id = profileId.value
    let hasPosition = false

    async function start(current: StillCurrent): Promise<void> {
      if (visit.confirms && id) {
        await saveChangedContact()
        await confirmProfile()
        const facts = { profileId: id, resume: resume.value ? 'file' : 'profile' }
        track(TrackingEventType.JOB_ENTRY_PROFILE_CONFIRMED, facts)
      }
      if (!current()) return
      const recommendation = visit.findRecommendation(id)
      const body = { ...positionDraftFromJob(chosen!, 'job_hall'), recommendation }
      const { id: positionId } = await positionApi.track({ body })
      hasPosition = true
      if (!current()) return
      const request = { url: chosen!.url, positionId, profileId: id, recommendation }
      const started = await launchApplicationTask(request)
      if (!current()) return
      isLaunched.value = true
      const facts = { taskId: started.id, profileId: id, execution: started.mode }
      track(TrackingEventType.JOB_ENTRY_LAUNCH_SUCCEEDED, facts)
      await openTask(started)
    }

    function noteFailure(failure: unknown): void {
      isRefused.value = isJobClosed(failure)
      isUncertain.value = hasPosition && !isRefused.value && mayHaveStarted(failure)
      const reason = isUncertain.value ? 'uncertain' : 'error'
      track(TrackingEventType.JOB_ENTRY_LAUNCH_FAILED, {
        stage: hasPosition ? 'task' : 'position',
        reason: isRefused.value ? 'job_not_open' : reason,
        status: failure instanceof ApiError ? failure.status : null,
      })
    }

    isRefused.value = false
    await run('launching', start, noteFailure)
  }

  return {
    isRefused,
    /** Starting again could apply twice: the user looks at the list first. */
    isLocked: computed(() => isUncertain.value || isLaunched.value),
    saveChangedContact,
    launch,
  }
}
