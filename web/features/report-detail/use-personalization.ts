import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { showFailure, tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useReportStore } from '@/web/features/interview-reports'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import type { ProfileWithData } from '@/web/model/profiles/application-profile'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { isWaitingForProfile, lacksPersonalPart } from './report-state'
import type { ReportPage } from './use-report-page'

/** The profile to begin with: the current one, the report's, the default, any with content. */
function pickProfile(
  profiles: readonly ProfileWithData[],
  currentId: number | null,
  reportProfileId: number | null | undefined,
): number | null {
  const usable = profiles.filter(({ hasData }) => hasData)
  const chosen =
    usable.find(({ id }) => id === currentId) ??
    usable.find(({ id }) => id === reportProfileId) ??
    usable.find(({ isDefault }) => isDefault) ??
    usable[0]
  return chosen?.id ?? null
}

/** Fits the page's report to one of the user's profiles. */
export function usePersonalization({ report, reportId, status, isPublicView, note }: ReportPage) {
  const store = useReportStore()
  const current = useProfileStore()
  const loads = createFence()

  const profiles = shallowRef<ProfileWithData[]>([])
  const selectedId = ref<number | null>(null)
  const loading = ref(false)
  const failed = ref(false)
  const submitting = ref(false)

  function forget(): void {
    loads.enter()
    profiles.value = []
    selectedId.value = null
    loading.value = false
    failed.value = false
  }

  async function loadProfiles(): Promise<void> {
    forget()
    const isCurrent = loads.enter()
    loading.value = true
    try {
      const list = await profileApi.list()
      if (!isCurrent()) return
      profiles.value = list
      selectedId.value = pickProfile(list, current.currentProfileId, report.value?.profileId)
    } catch (error) {
      if (isCurrent()) failed.value = tellInPlace(error, true)
    } finally {
      if (isCurrent()) loading.value = false
    }
  }

  const isOffered = computed(
    () =>
      !isPublicView &&
      !!report.value &&
      lacksPersonalPart(report.value) &&
      (status.value !== 'PROCESSING' || isWaitingForProfile(report.value)),
  )
  watch(
    [isOffered, reportId, () => current.currentProfileId],
    () => {
      if (isOffered.value) void loadProfiles()
      else forget()
    },
    { immediate: true },
  )
  onScopeDispose(forget)

  async function start(): Promise<void> {
    if (submitting.value || loading.value || isPublicView) return
    const chosen = profiles.value.find(({ id, hasData }) => hasData && id === selectedId.value)
    if (!chosen?.id) {
      toast.info('请先选择包含简历内容的档案')
      return
    }
    submitting.value = true
    try {
      await store.personalize(reportId.value, { profileId: chosen.id })
      note(TrackingEventType.PERSONALIZE_REPORT, { profileId: chosen.id })
    } catch (error) {
      showFailure(error, '启动失败，请稍后重试')
      // The profile may be gone, or empty by now.
      if (error instanceof ApiError && [400, 404].includes(error.status)) await loadProfiles()
    } finally {
      submitting.value = false
    }
  }

  return reactive({
    isOffered,
    profiles,
    selectedId,
    loading,
    failed,
    submitting,
    loadProfiles,
    start,
  })
}
