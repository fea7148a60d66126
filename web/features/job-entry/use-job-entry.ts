import { computed, onScopeDispose, ref, watch } from 'vue'
import { onPush } from '@/web/core/events/on-push'
import { useTargetProfile } from '@/web/core/session/use-target-profile'
import { useProfileStore } from '@/web/features/profiles'
import { materialPushes } from '@/web/model/calls/materials'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { classifyJobEntryState, isContactValid, mainButtonLabel } from './entry-rules'
import { type JobEntryOptions, useEntryVisit } from './entry-visit'
import { useEntryLaunch } from './use-entry-launch'
import { useEntryPreparation } from './use-entry-preparation'
import { useEntryReports } from './use-entry-reports'
import { useEntryResume } from './use-entry-resume'
import { useEntryTarget } from './use-entry-target'
import { useEntryWork } from './use-entry-work'

/** To whoever shows the page. */
export interface EntryEvents {
  pickFile: () => void
  /** The file is stored: it need not be kept any longer. */
  resumeConsumed: () => void
  /** The address of the new task. */
  taskReady: (path: string) => void
}

/** From a job to its application: makes sure that a profile can feed it, then starts the task. */
export function useJobEntry(options: JobEntryOptions, events: EntryEvents) {
  const profiles = useProfileStore()
  const visit = useEntryVisit(options)
  const target = useEntryTarget(options, visit)
  const files = useEntryResume(visit, target)
  const workbench = useEntryWork()
  const { confirms } = visit
  const { job, loading, profileId, profile } = target
  const { resume, checking, readError } = files
  const { work, error, run } = workbench
  const launch = useEntryLaunch({ options, visit, target, files, run, taskReady: events.taskReady })

  const hasData = computed(() => profile.value?.hasData ?? false)
  const state = computed(() =>
    classifyJobEntryState({ job: job.value, hasData: hasData.value, resume: resume.value }),
  )
  const isReading = computed(() => loading.value || checking.value)
  const isIdle = computed(() => !isReading.value && !work.value && !launch.isLocked.value)
  const canLaunch = computed(
    () =>
      isIdle.value &&
      state.value === 'ready' &&
      readError.value === '' &&
      (!confirms || isContactValid(files.contact)),
  )

  const isPreparing = computed(
    () => isReading.value || work.value === 'uploading' || work.value === 'saving',
  )
  const canFeed = computed(() => hasData.value || resume.value?.parseStatus === 'PARSED')
  const confirmation = useTargetProfile({
    profileId: () => profileId.value,
    isSettled: () => confirms && !isPreparing.value && readError.value === '' && canFeed.value,
  })

  /** The application starts by itself as soon as it can. */
  const isArmed = ref(false)
  const preparation = useEntryPreparation({
    options,
    visit,
    target,
    files,
    workbench,
    state,
    isIdle,
    arm: () => void (isArmed.value = !confirms),
    resumeConsumed: events.resumeConsumed,
  })
  const { isQuick, hasUploaded } = preparation

  async function load(): Promise<void> {
    loading.value = true
    if (await target.load()) await files.read()
    loading.value = false
  }

  function chooseProfile(id: number): void {
    if (id === profileId.value) return
    profileId.value = id
    visit.dropRecommendation()
    visit.rememberChoice(id, null)
    isArmed.value = false
    hasUploaded.value = false
    error.value = ''
    files.forget()
    void files.read()
  }

  async function start(): Promise<void> {
    if (!canLaunch.value) return
    if (!options.onboardingProfile) await launch.launch(confirmation.confirm)
    else {
      await run('saving', launch.saveChangedContact)
      await confirmation.confirm()
    }
  }
  watch([isArmed, canLaunch, state], () => {
    if (state.value === 'parse_failed') isArmed.value = false
    if (!isArmed.value || !canLaunch.value) return
    isArmed.value = false
    void start()
  })

  const showsQuickForm = computed(() => state.value === 'needs_resume' && isQuick.value)
  /** What the main button does. */
  const next = computed((): { step: string; isOpen: boolean; go: () => unknown } => {
    if (showsQuickForm.value) {
      return { step: 'quick_profile', isOpen: isIdle.value, go: preparation.saveQuick }
    }
    if (state.value === 'needs_resume') {
      return { step: 'upload', isOpen: isIdle.value, go: events.pickFile }
    }
    if (state.value === 'parsing') {
      const go = () => void (isArmed.value = true)
      return { step: 'wait_parse', isOpen: isIdle.value && !isArmed.value, go }
    }
    return { step: 'launch', isOpen: canLaunch.value, go: start }
  })
  const buttonLabel = computed(() =>
    mainButtonLabel({
      state: state.value,
      work: work.value,
      settlesProfile: options.onboardingProfile ?? false,
      confirms,
      isQuick: isQuick.value,
      isArmed: isArmed.value,
      hasUploaded: hasUploaded.value,
      canLaunch: canLaunch.value,
    }),
  )

  function goOn(): void {
    const { step, go } = next.value
    if (!confirms || !showsQuickForm.value) {
      visit.track(TrackingEventType.JOB_ENTRY_LAUNCH_CLICKED, { step })
    }
    go()
  }

  let waitingFile = options.initialResumeFile ?? null
  watch(isIdle, (idle) => {
    if (!idle || !waitingFile) return
    const file = waitingFile
    waitingFile = null
    void preparation.upload(file)
  })

  /** How far the server is with reading the file. */
  async function followParsing(): Promise<void> {
    await profiles.fetchProfiles()
    await files.read({ quiet: true })
  }
  onScopeDispose(
    onPush(materialPushes.update, ({ materialId, status }) => {
      const isOurs = materialId === resume.value?.id
      if (isOurs && (status === 'PARSED' || status === 'FAILED')) void followParsing()
    }),
  )

  useEntryReports({ options, visit, target, files, state })
  void load()

  return {
    confirms,
    target,
    files,
    workbench,
    preparation,
    launch,
    confirmation,
    state,
    isIdle,
    isArmed,
    showsQuickForm,
    buttonLabel,
    isBusy: computed(() => isPreparing.value || confirmation.syncing.value),
    isButtonOpen: computed(() => next.value.isOpen),
    isButtonBusy: computed(
      () => Boolean(work.value) || (state.value === 'parsing' && isArmed.value),
    ),
    load,
    chooseProfile,
    goOn,
    followParsing,
  }
}
export type JobEntryFlow = ReturnType<typeof useJobEntry>
