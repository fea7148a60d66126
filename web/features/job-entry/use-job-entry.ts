import { computed, onScopeDispose, ref, watch } from 'vue'
import { onPush } from '@/web/core/events/on-push'
import { failureText } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { isAcceptedResumeFile, resumeFileTypesLabel } from '@/web/core/resume-file-types'
import { useUserStore } from '@/web/core/session/user-store'
import { uploadMaterial } from '@/web/core/upload-material'
import { profileApi, useProfileStore } from '@/web/features/profile'
import { saveQuickProfile, useQuickProfileForm } from '@/web/features/quick-profile'
import { materialPushes } from '@/web/model/calls/materials'
import { TrackingEventType } from '@/web/model/usage-event-names'
import { classifyJobEntryState, isContactValid, mainButtonLabel } from './entry-rules'
import { type JobEntryOptions, useEntryVisit } from './entry-visit'
import { useEntryLaunch } from './use-entry-launch'
import { useEntryReports } from './use-entry-reports'
import { useEntryResume } from './use-entry-resume'
import { useEntryTarget } from './use-entry-target'
import { useTargetProfile } from './use-target-profile'

export type EntryWork = 'uploading' | 'saving' | 'launching'

/** To whoever shows the page. */
export interface EntryEvents {
  pickFile: () => void
  /** The file is stored: it need not be kept any longer. */
  resumeConsumed: () => void
  /** The address of the new task. */
  taskReady: (path: string) => void
}

const LARGEST_FILE = 10 * 1024 * 1024

function refusalOf(file: File) {
  if (!isAcceptedResumeFile(file)) {
    return { reason: 'format', text: `文件格式不支持，仅支持 ${resumeFileTypesLabel}` }
  }
  const text = '简历文件不能超过 10 MB，请压缩后重试'
  return file.size > LARGEST_FILE ? { reason: 'size', text } : null
}

/** From a job to its application: makes sure that a profile can feed it, then starts the task. */
export function useJobEntry(options: JobEntryOptions, events: EntryEvents) {
  const visit = useEntryVisit(options)
  const target = useEntryTarget(options, visit)
  const files = useEntryResume(visit, target)
  const user = useUserStore()
  const profiles = useProfileStore()
  const { confirms, track } = visit
  const { job, loading, profileId, profile } = target
  const { resume, checking, readError, contact } = files

  const work = ref<EntryWork | null>(null)
  const error = ref('')
  const isQuick = ref(options.preferQuick || visit.findContinuation()?.quick || false)
  const quick = useQuickProfileForm()
  /** The application starts by itself as soon as it can. */
  const isArmed = ref(false)
  const hasUploaded = ref(false)

  const session = createFence(() => user.token)
  onScopeDispose(() => void session.enter())

  /** One thing at a time; what goes wrong stands above the main button. */
  async function run(
    kind: EntryWork,
    action: (current: StillCurrent) => Promise<void>,
    noteFailure?: (failure: unknown) => void,
  ): Promise<void> {
    const current = session.join()
    work.value = kind
    error.value = ''
    try {
      await action(current)
    } catch (failure) {
      if (!current()) return
      error.value = failureText(failure, '请求失败，请稍后重试')
      noteFailure?.(failure)
    } finally {
      work.value = null
    }
  }

  const hasData = computed(() => profile.value?.hasData ?? false)
  const state = computed(() =>
    classifyJobEntryState({ job: job.value, hasData: hasData.value, resume: resume.value }),
  )
  const launch = useEntryLaunch({ options, visit, target, files, run, taskReady: events.taskReady })
  const isIdle = computed(
    () => !loading.value && !checking.value && work.value === null && !launch.isLocked.value,
  )
  const canLaunch = computed(
    () =>
      isIdle.value &&
      state.value === 'ready' &&
      readError.value === '' &&
      (!confirms || isContactValid(contact)),
  )

  const isPreparing = computed(
    () => loading.value || checking.value || work.value === 'uploading' || work.value === 'saving',
  )
  const canFeed = computed(() => hasData.value || resume.value?.parseStatus === 'PARSED')
  const confirmation = useTargetProfile({
    profileId: () => profileId.value,
    isSettled: () => confirms && !isPreparing.value && readError.value === '' && canFeed.value,
  })

  async function readAgain(): Promise<void> {
    await profiles.fetchProfiles()
    await files.read()
  }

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

  async function upload(file: File): Promise<void> {
    if (!isIdle.value) return
    const refusal = refusalOf(file)
    if (refusal) {
      error.value = refusal.text
      const facts = { stage: 'validation', reason: refusal.reason }
      track(TrackingEventType.JOB_ENTRY_RESUME_FAILED, facts)
      return
    }
    const wasMissing = state.value === 'needs_resume'
    const id = profileId.value
    const store = async (current: StillCurrent) => {
      const known = { type: 'resume', description: '简历', profileId: id ?? undefined } as const
      const { id: materialId } = await uploadMaterial({ file, ...known })
      if (!current()) return
      if (!materialId) throw new Error('上传失败，请重试')
      if (id) {
        await profileApi.chooseResume({ id, body: { materialId } })
        visit.rememberChoice(id, materialId)
      }
      await readAgain()
      if (!current()) return
      hasUploaded.value = true
      events.resumeConsumed()
      track(TrackingEventType.JOB_ENTRY_RESUME_UPLOADED, { materialId, profileId: id })
      isArmed.value = wasMissing && !confirms
    }
    await run('uploading', store, () =>
      track(TrackingEventType.JOB_ENTRY_RESUME_FAILED, { stage: 'upload' }),
    )
  }

  async function saveQuick(): Promise<void> {
    if (!isIdle.value) return
    await run('saving', async (current) => {
      const facts = quick.read()
      const id = profileId.value
      if (!id) throw new Error('未找到可用求职档案，请刷新重试')
      const told = { profileId: id, from: visit.from, mode: 'quick' }
      track(TrackingEventType.JOB_ENTRY_PROFILE_SUBMITTED, told)
      await saveQuickProfile(id, facts)
      track(TrackingEventType.JOB_ENTRY_PROFILE_SAVED, told)
      await readAgain()
      if (!current()) return
      isQuick.value = false
      isArmed.value = !confirms
    })
  }

  async function start(): Promise<void> {
    if (!canLaunch.value) return
    if (!options.onboardingProfile) await launch.launch(confirmation.confirm)
    else {
      await run('saving', launch.saveChangedContact)
      await confirmation.confirm()
    }
  }

  const showsQuickForm = computed(() => state.value === 'needs_resume' && isQuick.value)
  const steps = {
    needs_resume: () => (showsQuickForm.value ? saveQuick() : events.pickFile()),
    parsing: () => void (isArmed.value = true),
  }
  const stepNames = { needs_resume: 'upload', parsing: 'wait_parse' }

  /** The main button does whatever comes next. */
  function goOn(): void {
    const next = state.value === 'needs_resume' || state.value === 'parsing' ? state.value : null
    const step = showsQuickForm.value ? 'quick_profile' : next ? stepNames[next] : 'launch'
    if (!confirms || !showsQuickForm.value) {
      track(TrackingEventType.JOB_ENTRY_LAUNCH_CLICKED, { step })
    }
    void (next ? steps[next]() : start())
  }

  const button = computed(() => {
    const isOpen = { needs_resume: isIdle.value, parsing: isIdle.value && !isArmed.value }
    const next = state.value === 'needs_resume' || state.value === 'parsing' ? state.value : null
    return {
      label: mainButtonLabel({
        state: state.value,
        work: work.value,
        settlesProfile: options.onboardingProfile ?? false,
        confirms,
        isQuick: isQuick.value,
        isArmed: isArmed.value,
        hasUploaded: hasUploaded.value,
        canLaunch: canLaunch.value,
      }),
      isEnabled: next ? isOpen[next] : canLaunch.value,
      isBusy: work.value !== null || (state.value === 'parsing' && isArmed.value),
    }
  })

  watch([isArmed, canLaunch, state], () => {
    if (state.value === 'parse_failed') isArmed.value = false
    if (!isArmed.value || !canLaunch.value) return
    isArmed.value = false
    void start()
  })

  let waitingFile = options.initialResumeFile ?? null
  watch(isIdle, (idle) => {
    if (!idle || !waitingFile) return
    const file = waitingFile
    waitingFile = null
    void upload(file)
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
    state,
    work,
    error,
    isIdle,
    isBusy: computed(() => isPreparing.value || confirmation.syncing.value),
    isQuick,
    quick,
    showsQuickForm,
    isArmed,
    hasUploaded,
    launch,
    confirmation,
    button,
    load,
    chooseProfile,
    upload,
    goOn,
    followParsing,
  }
}
export type JobEntryFlow = ReturnType<typeof useJobEntry>
