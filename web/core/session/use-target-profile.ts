import { computed, ref, watch } from 'vue'
import { useOnboardingStore } from './onboarding-store'

interface TargetProfileParts {
  profileId: () => number | null
  /** The profile can feed an application, and nothing about it is still being read. */
  isSettled: () => boolean
}

/** Tells the onboarding of a newcomer, who came for one job, that a profile is there now. */
export function useTargetProfile({ profileId, isSettled }: TargetProfileParts) {
  const onboarding = useOnboardingStore()
  const syncing = ref(false)
  const failed = ref(false)
  /** An answer of before may still say that there is no profile. */
  const told = ref<number | null>(null)

  const isDue = computed(() => {
    const { progress } = onboarding
    const isNews = profileId() !== null && profileId() !== told.value
    return isSettled() && progress !== null && !progress.profileCreatedAt && isNews
  })

  async function confirm(): Promise<void> {
    const id = profileId()
    if (!isDue.value || syncing.value || id === null) return
    syncing.value = true
    failed.value = false
    try {
      await onboarding.update({ action: 'confirm_target_profile', profileId: id })
      told.value = id
    } catch {
      failed.value = true
    } finally {
      syncing.value = false
    }
  }

  const due = () => (isDue.value ? profileId() : null)
  watch(due, (id) => id !== null && void confirm(), { immediate: true })

  return { syncing, failed, confirm }
}
