import { computed, watch } from 'vue'
import { type LocationQueryRaw, useRouter } from 'vue-router'
import { tellInPlace } from '@/web/core/failure'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { readChosenTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { useWork } from '@/web/core/use-work'
import type { OnboardingRoute } from '@/web/model/profiles/onboarding-progress'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { onboardingStep } from './start-texts'

/** The way in for newcomers, and the home page of everybody: both show what to do next. */
export function useStartPage(fullScreen: boolean) {
  const onboarding = useOnboardingStore()
  const user = useUserStore()
  const router = useRouter()
  const { track } = useTracking()

  /** What the newcomer had come for. */
  const target = computed(() => readChosenTarget(user.userInfo?.uid ?? null))
  const step = computed(() => onboarding.status && onboardingStep(onboarding.progress))
  watch(
    step,
    (now) => {
      if (!now) return
      const metadata = { step: now, fullScreen }
      void track({ eventType: TrackingEventType.ONBOARDING_STEP_VIEWED, metadata })
    },
    { immediate: true },
  )

  /** Its failure is the store's, which the page shows. */
  const load = () => onboarding.refresh().catch((error) => tellInPlace(error, undefined))
  void load()

  const { busy: isBusy, run } = useWork('toast')
  const act = (work: () => Promise<unknown>) => run('保存引导进度失败', work)

  const pageOf = { jobs: 'jobs', links: 'apply' } as const
  async function goOn(way: OnboardingRoute): Promise<void> {
    const query: LocationQueryRaw = onboarding.progress ? { onboarding: way } : {}
    await router.push(target.value ?? { name: pageOf[way], query })
  }

  return {
    target,
    step,
    load,
    isBusy,
    start: () => act(() => onboarding.update({ action: 'start' })),
    defer: () =>
      act(async () => {
        await onboarding.update({ action: 'defer' })
        if (target.value) {
          const view = target.value.replace(/[?#].*$/s, '')
          const metadata = { stage: 'onboarding_deferred', view }
          void track({ eventType: TrackingEventType.SEO_TARGET_RESUMED, metadata })
        }
        await goOn('jobs')
      }),
    choose: (way: OnboardingRoute) =>
      act(async () => {
        const { progress } = onboarding
        if (progress && !progress.completedAt) {
          await onboarding.update({ action: 'choose_route', route: way })
        }
        await goOn(way)
      }),
  }
}
