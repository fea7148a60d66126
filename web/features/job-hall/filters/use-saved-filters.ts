import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { apiOf } from '@/web/core/api/calls'
import { useUserStore } from '@/web/core/session/user-store'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallState } from '@/web/features/job-hall/hall-state'
import type { HallFilters } from '@/web/features/job-hall/job-hall-query'
import { useProfileStore } from '@/web/features/profiles'
import { jobHallFilterCalls } from '@/web/model/calls/job-hall-filters'
import { toast } from '@/web/ui/toast'
import { savedFiltersRecord } from './filter-records'

export const hallFilterApi = apiOf(jobHallFilterCalls)

/** Keeps the hall's filters with the current profile, which then begins with them. */
export function useSavedFilters(state: HallState, address: HallAddress) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const router = useRouter()

  const isSaving = ref(false)
  /** What the profile begins with now, saved or not. */
  const known = ref('')
  const record = computed(() => savedFiltersRecord(state.filters, state.sort.value))

  async function save(): Promise<void> {
    const profileId = profiles.currentProfileId
    const body = record.value
    if (isSaving.value || !body) return
    if (profileId === null) {
      const query = { from: 'seo', intent: '创建求职档案', next: address.seen.value.fullPath }
      await router.push({ path: '/dashboard/profile', query })
      return
    }
    isSaving.value = true
    try {
      await hallFilterApi.save({ id: profileId, body }, { silent: true })
      if (profiles.currentProfileId === profileId) known.value = JSON.stringify(body)
      toast.success('筛选已保存到当前求职档案')
    } catch {
      toast.error('保存筛选失败，请重试')
    } finally {
      isSaving.value = false
    }
  }

  return {
    isSaving,
    /** There is something to save. */
    isChanged: computed(
      () =>
        state.isReady.value &&
        record.value !== null &&
        JSON.stringify(record.value) !== known.value,
    ),
    canSave: computed(() => !user.isLoggedIn || profiles.currentProfileId !== null),
    save,
    /** The profile begins with these filters; none: whatever is set can be saved. */
    begin(filters: HallFilters | null) {
      known.value = filters ? JSON.stringify(savedFiltersRecord(filters, state.sort.value)) : ''
    },
  }
}
