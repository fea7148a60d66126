import { type Ref, ref } from 'vue'
import type { StillCurrent } from '@/web/core/fence'
import { isAcceptedResumeFile, resumeFileTypesLabel } from '@/web/core/resume-file-types'
import { uploadMaterial } from '@/web/core/upload-material'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import { saveQuickProfile, useQuickProfileForm } from '@/web/features/quick-profile'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { JobEntryState } from './entry-rules'
import type { EntryVisit, JobEntryOptions } from './entry-visit'
import type { EntryResume } from './use-entry-resume'
import type { EntryTarget } from './use-entry-target'
import type { EntryWorkbench } from './use-entry-work'

interface PreparationParts {
  options: JobEntryOptions
  visit: EntryVisit
  target: EntryTarget
  files: EntryResume
  workbench: EntryWorkbench
  state: Ref<JobEntryState>
  isIdle: Ref<boolean>
  /** The application may start by itself as soon as it can. */
  arm: () => void
  /** The file is stored: it need not be kept any longer. */
  resumeConsumed: () => void
}

const LARGEST_FILE = 10 * 1024 * 1024

function refusalOf(file: File) {
  if (!isAcceptedResumeFile(file)) {
    return { reason: 'format', text: `文件格式不支持，仅支持 ${resumeFileTypesLabel()}` }
  }
  const text = '简历文件不能超过 10 MB，请压缩后重试'
  return file.size > LARGEST_FILE ? { reason: 'size', text } : null
}

/** Gives an empty profile what an application needs: a résumé, or a few typed facts. */
export function useEntryPreparation(parts: PreparationParts) {
  const { options, visit, files, state, isIdle, arm } = parts
  const { error, run } = parts.workbench
  const { profileId } = parts.target
  const { track } = visit
  const profiles = useProfileStore()

  const isQuick = ref(options.preferQuick || visit.findContinuation()?.quick || false)
  const quick = useQuickProfileForm()
  const hasUploaded = ref(false)

  async function readAgain(): Promise<void> {
    await profiles.fetchProfiles()
    await files.read()
  }

  async function store(file: File, current: StillCurrent): Promise<void> {
    const id = profileId.value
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
    parts.resumeConsumed()
    track(TrackingEventType.JOB_ENTRY_RESUME_UPLOADED, { materialId, profileId: id })
  }

  async function upload(file: File): Promise<void> {
    if (!isIdle.value) return
    const noteFailure = (facts: Record<string, string>) =>
      track(TrackingEventType.JOB_ENTRY_RESUME_FAILED, facts)
    const refusal = refusalOf(file)
    if (refusal) {
      error.value = refusal.text
      noteFailure({ stage: 'validation', reason: refusal.reason })
      return
    }
    const wasMissing = state.value === 'needs_resume'
    const action = async (current: StillCurrent) => {
      await store(file, current)
      if (wasMissing && current()) arm()
    }
    await run('uploading', action, () => noteFailure({ stage: 'upload' }))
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
      arm()
    })
  }

  return { isQuick, quick, hasUploaded, upload, saveQuick }
}
