import { computed, reactive, ref, watch } from 'vue'
import type { z } from 'zod'
import { ApiError } from '@/web/core/api/api-error'
import { useFormDraft } from '@/web/core/drafts'
import { showFailure } from '@/web/core/failure'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { materialApi } from '@/web/features/materials'
import { useProfileStore } from '@/web/features/profiles'
import {
  type QuickProfileForm,
  saveQuickProfile,
  useQuickProfileForm,
} from '@/web/features/quick-profile'
import {
  defaultProfileName,
  JobPreferences,
  OnboardingPreferences,
} from '@/web/model/jobs/job-preferences'
import { OnboardingProfileRequest } from '@/web/model/profiles/onboarding'
import { QuickProfile } from '@/web/model/profiles/quick-profile'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { useResumeFindings } from './use-resume-findings'

type Messages = Partial<Record<string, string>>

/** The first message for each field that the schema refuses. */
function messagesOf(schema: z.ZodType, fields: object): Messages {
  const issues = schema.safeParse(fields).error?.issues ?? []
  return Object.fromEntries(
    issues.toReversed().map(({ path, message }) => [String(path[0]), message]),
  )
}

/** As `OnboardingProfileRequest` takes it, still incomplete. */
interface Draft {
  /** 0: a résumé is wanted and not there; null: four facts stand in its place. */
  materialId: number | null
  quickProfile?: QuickProfileForm
  name: string
  preferences: JobPreferences
}

/** The first profile: out of a résumé or a few typed facts, with what its owner looks for. */
export function useOnboardingSetup() {
  const onboarding = useOnboardingStore()
  const profiles = useProfileStore()
  const { track } = useTracking()
  const quick = useQuickProfileForm()

  const resume = computed(() => onboarding.status?.resume ?? null)
  const draft = reactive<Draft>({ materialId: 0, name: '', preferences: JobPreferences.parse({}) })

  const way = ref<'resume' | 'quick'>('resume')
  watch(
    [way, () => resume.value?.id],
    ([chosen, id = 0]) => {
      if (chosen === 'quick') {
        quick.fillPhone()
        Object.assign(draft, { materialId: null, quickProfile: quick.form })
      } else {
        draft.materialId = id
        delete draft.quickProfile
      }
    },
    { immediate: true },
  )

  const isNamed = ref(false)
  const proposedName = computed(() => defaultProfileName(draft.preferences))
  watch(proposedName, (name) => {
    if (!isNamed.value) draft.name = draft.preferences.positions.length > 0 ? name : ''
  })

  const typed = computed({
    get: () => ({
      way: way.value,
      facts: quick.form,
      preferences: draft.preferences,
      name: isNamed.value ? draft.name : '',
    }),
    set(found) {
      way.value = found.way
      Object.assign(quick.form, found.facts)
      draft.preferences = JobPreferences.safeParse(found.preferences).data ?? draft.preferences
      isNamed.value = found.name !== ''
      if (isNamed.value) draft.name = found.name
    },
  })
  const kept = useFormDraft(typed)
  kept.open('onboarding', {
    ...typed.value,
    facts: { ...quick.form },
    preferences: JobPreferences.parse(draft.preferences),
  })

  /** Uploaded, but the onboarding does not know of it. */
  const unsavedUpload = ref<number | null>(null)
  const isSavingUpload = ref(false)
  async function saveUpload(materialId: number): Promise<void> {
    unsavedUpload.value = materialId
    isSavingUpload.value = true
    try {
      await onboarding.update({ action: 'resume_uploaded', materialId })
      unsavedUpload.value = null
    } catch {
      toast.error('简历已上传，保存引导进度失败，请重试')
    } finally {
      isSavingUpload.value = false
    }
  }

  const isRetrying = ref(false)
  async function parseAgain(): Promise<void> {
    if (!resume.value || isRetrying.value) return
    isRetrying.value = true
    const metadata = { entry: 'setup' }
    void track({ eventType: TrackingEventType.ONBOARDING_RESUME_RETRIED, metadata })
    try {
      await materialApi.parseAgain({ id: resume.value.id })
      await onboarding.refresh(true)
    } catch (error) {
      showFailure(error, '重新解析失败，请稍后再试')
    } finally {
      isRetrying.value = false
    }
  }

  const isChecked = ref(false)
  /** What is still missing, as long as it is: each message under its field. */
  const missing = computed(() => ({
    wishes: messagesOf(OnboardingPreferences, draft.preferences),
    facts: draft.quickProfile ? messagesOf(QuickProfile, draft.quickProfile) : {},
  }))

  const noteFailure = (facts: object) => {
    const metadata = { mode: way.value, ...facts }
    void track({ eventType: TrackingEventType.ONBOARDING_PROFILE_FAILED, metadata })
  }

  /** `invalid`: the fields of the draft that its schema refuses. */
  function noteInvalid(invalid: string[]): void {
    isChecked.value = true
    const fields = new Set([...invalid, ...Object.keys(missing.value.wishes)])
    noteFailure({ reason: 'validation', fields: [...fields] })
  }

  const findings = useResumeFindings(() => draft.preferences)

  const isSubmitting = ref(false)
  async function submit(): Promise<void> {
    if (isSubmitting.value || isSavingUpload.value) return
    isSubmitting.value = true
    const hasChosen = way.value === 'resume' && findings.changes.value.length > 0
    try {
      const id = await onboarding.createProfile(
        OnboardingProfileRequest.parse({
          ...draft,
          ...(hasChosen && { changes: findings.chosen.value }),
        }),
      )
      if (id === null) return
      kept.drop()
      // The profile is there, whatever becomes of this: its user is told, and can add it later.
      if (draft.quickProfile?.education) await saveQuickProfile(id, quick.read()).catch(() => {})
      await profiles.fetchProfiles()
      await profiles.switchProfile(id)
    } catch (error) {
      noteFailure({ status: error instanceof ApiError ? error.status : undefined })
      showFailure(error, '建立档案失败')
    } finally {
      isSubmitting.value = false
    }
  }

  return {
    quick,
    resume,
    findings,
    draft,
    way,
    isNamed,
    proposedName,
    unsavedUpload,
    isSavingUpload,
    saveUpload,
    isRetrying,
    parseAgain,
    errors: computed(() => (isChecked.value ? missing.value : { wishes: {}, facts: {} })),
    noteInvalid,
    isSubmitting,
    submit,
  }
}

export type OnboardingSetup = ReturnType<typeof useOnboardingSetup>
