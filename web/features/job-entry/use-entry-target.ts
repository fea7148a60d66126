import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { getJobDetail } from '@/web/features/jobs'
import { useProfileStore } from '@/web/features/profiles'
import { ensureProfile } from '@/web/features/quick-profile'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'
import type { EntryVisit, JobEntryOptions } from './entry-visit'

/** Which job is applied to, and with which profile. */
export function useEntryTarget(
  { jobId, initialProfileId }: JobEntryOptions,
  { findContinuation }: EntryVisit,
) {
  const user = useUserStore()
  const store = useProfileStore()
  const job = shallowRef<HallJobDetail | null>(null)
  /** Until everything is known that decides what the user has to do. */
  const loading = ref(true)
  const loadError = ref('')
  const profileId = ref<number | null>(null)
  const profile = computed(() => store.profiles.find(({ id }) => id === profileId.value) ?? null)

  const loads = createFence(() => user.account)
  onScopeDispose(() => void loads.enter())

  async function readJob(): Promise<HallJobDetail> {
    if (!Number.isSafeInteger(jobId) || jobId < 1) throw new Error('岗位链接无效，请重新选择岗位')
    return getJobDetail(jobId).catch((cause: unknown) => {
      const isGone = cause instanceof ApiError && cause.status === 404
      if (!isGone) throw cause
      throw new Error('岗位不存在或已移除，请选择其他岗位', { cause })
    })
  }

  async function readProfiles(): Promise<void> {
    await ensureProfile()
    // Whoever else reads the list meanwhile overtakes this reading.
    if (!store.loaded) await store.fetchProfiles()
    if (!store.loaded) throw new Error('档案读取失败，请重试')
  }

  function chooseProfile(): number | null {
    const isListed = (wanted: number | null | undefined) =>
      store.profiles.some(({ id }) => id === wanted)
    const handedOver = findContinuation()
    if (handedOver?.profileId && !isListed(handedOver.profileId)) {
      throw new Error('本次选择的档案暂时无法读取，请重试')
    }
    const candidates = [
      initialProfileId,
      handedOver?.profileId,
      store.currentProfileId,
      store.defaultProfile?.id,
      store.profiles[0]?.id,
    ]
    const chosen = candidates.find(isListed) ?? null
    if (handedOver && chosen) store.currentProfileId = chosen
    return chosen
  }

  /** False when it failed or was overtaken. */
  async function load(): Promise<boolean> {
    const current = loads.enter()
    loadError.value = ''
    job.value = null
    try {
      const [found] = await Promise.all([readJob(), readProfiles(), user.fetchUserInfo()])
      if (!current()) return false
      profileId.value = chooseProfile()
      job.value = found
      return true
    } catch (error) {
      if (current()) loadError.value = failureText(error, '请求失败，请稍后重试')
      return false
    }
  }

  return { job, loading, loadError, profileId, profile, load }
}
export type EntryTarget = ReturnType<typeof useEntryTarget>
