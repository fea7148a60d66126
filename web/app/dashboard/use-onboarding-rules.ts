import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { noteOnboardingTarget, readChosenTarget } from '@/web/core/session/onboarding-target'
import { useTargetProfile } from '@/web/core/session/use-target-profile'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import { shouldRedirectToOnboarding } from '@/web/model/profiles/onboarding-progress'

/** Keeps a new user on the way in, and a managed account in its settings. */
export function useOnboardingRules() {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const tasks = useTasksStore()
  const onboarding = useOnboardingStore()
  const profiles = useProfileStore()
  const hasOnboarding = router.hasRoute('onboarding')
  const refresh = (force = false) => void onboarding.refresh(force).catch(() => {})

  watch(
    () => {
      const { startedAt, demoViewedAt, deferredAt, targetSkippedAt, applicationFocusedAt } =
        onboarding.progress ?? {}
      const steps = [startedAt, demoViewedAt, deferredAt, targetSkippedAt, applicationFocusedAt]
      return [...steps, route.name].join()
    },
    () => {
      if (user.userInfo?.legacyAccountOwnerUid) return
      const goal = shouldRedirectToOnboarding(onboarding.progress, String(route.name ?? ''))
      if (goal && hasOnboarding) {
        noteOnboardingTarget(route.fullPath, user.userInfo?.uid ?? null)
        void router.replace({ name: goal })
      }
      if (onboarding.progress) refresh()
    },
    { immediate: true },
  )

  // What this browser remembers is older than a skip elsewhere, or one whose answer was lost.
  watch(
    () => onboarding.locked,
    (isLocked) => {
      const isSkipped = !isLocked && onboarding.progress?.deferredAt
      if (!isSkipped || route.name !== 'onboarding' || !router.hasRoute('jobs')) return
      const target = readChosenTarget(user.userInfo?.uid ?? null)
      void router.replace(target ?? { name: 'jobs', query: { onboarding: 'jobs' } })
    },
  )

  useTargetProfile({
    profileId: () => profiles.currentProfileId,
    isSettled() {
      const { targetSkippedAt, applicationFocusedAt } = onboarding.progress ?? {}
      const cameForOneJob = Boolean(targetSkippedAt ?? applicationFocusedAt)
      return cameForOneJob && (profiles.currentProfile?.hasData ?? false)
    },
  })

  watch(
    () => user.userInfo?.legacyAccountOwnerUid,
    (owner) => {
      const isElsewhere = route.name !== 'settings' && router.hasRoute('settings')
      if (owner && isElsewhere) void router.replace({ name: 'settings' })
    },
    { immediate: true },
  )

  watch(
    () => tasks.tasks.map(({ id }) => id).join(),
    () => {
      if (onboarding.active && !onboarding.locked) refresh(true)
    },
  )

  /** Nothing may lead the user away: no navigation around the page. */
  const isFocused = computed(() => {
    // All else would only lead back to its settings.
    if (user.userInfo?.legacyAccountOwnerUid) return true
    if (!hasOnboarding) return false
    if (route.name === 'onboarding') return true
    if (route.name === 'demo' && onboarding.active) return true
    return onboarding.locked && route.name !== 'settings'
  })
  return { isFocused }
}
