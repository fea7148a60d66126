import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { readChosenTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'

interface DemoRun {
  isFinished: () => boolean
  isLastStep: () => boolean
}

/** What the demonstration means to a newcomer's progress, and where it leads them. */
export function useDemoMilestones({ isFinished, isLastStep }: DemoRun) {
  const onboarding = useOnboardingStore()
  const user = useUserStore()
  const router = useRouter()

  const isViewed = computed(() => Boolean(onboarding.progress?.demoViewedAt))
  const target = computed(() => readChosenTarget(user.userInfo?.uid ?? null))

  watch(
    () => Boolean(onboarding.progress?.profileCreatedAt) && !isViewed.value,
    (isNews) => isNews && void onboarding.update({ action: 'view_demo' }).catch(() => {}),
    { immediate: true },
  )

  async function finish(): Promise<void> {
    if (!isViewed.value) return
    if (!onboarding.progress?.demoCompletedAt) await onboarding.update({ action: 'complete_demo' })
    if (target.value) await router.replace(target.value)
  }
  // Without its record the end of the demonstration stands, with a button that leads on.
  watch(isFinished, (finished) => finished && void finish().catch(() => {}))

  const leave = () => void router.push({ name: onboarding.active ? 'onboarding' : 'home' })
  async function exit(): Promise<void> {
    const mayLeave =
      isViewed.value ||
      isLastStep() ||
      (await openConfirmDialog('确认退出演示？进度不会保存。', {
        title: '退出演示',
        confirmText: '退出',
        cancelText: '继续演示',
      }))
    if (mayLeave) leave()
  }

  return { target: computed(() => (isViewed.value ? target.value : null)), leave, exit }
}
