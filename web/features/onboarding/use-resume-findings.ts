import { computed, ref, shallowRef, watch } from 'vue'
import { apiOf } from '@/web/core/api/calls'
import { createFence } from '@/web/core/fence'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { type OnboardingFindings, onboardingResumeCalls } from '@/web/model/calls/onboarding-resume'
import type { JobPreferences } from '@/web/model/jobs/job-preferences'

const api = apiOf(onboardingResumeCalls)

/** What the uploaded résumé says, once it is read. It fills in the wishes that nobody has stated. */
export function useResumeFindings(wishes: () => JobPreferences) {
  const onboarding = useOnboardingStore()
  const findings = shallowRef<OnboardingFindings | null>(null)
  const chosen = ref<string[]>([])
  const isFilledIn = ref(false)

  function fillIn(found: JobPreferences): void {
    const stated = wishes()
    for (const field of ['positions', 'cities', 'recruitTypes'] as const) {
      if (stated[field].length > 0 || found[field].length === 0) continue
      stated[field] = [...found[field]] as never
      isFilledIn.value = true
    }
  }

  const loads = createFence()
  async function load(): Promise<void> {
    const current = loads.enter()
    findings.value = null
    const { id, parseStatus } = onboarding.status?.resume ?? {}
    if (!id || parseStatus !== 'PARSED') return
    // Without them the whole résumé is taken over.
    const found = await api.findings(undefined, { silent: true }).catch(() => null)
    if (!found || !current()) return
    chosen.value = found.changes.map((change) => change.id)
    findings.value = found
    fillIn(found.wishes)
  }
  watch(
    () => [onboarding.status?.resume?.id, onboarding.status?.resume?.parseStatus].join(),
    () => void load(),
    { immediate: true },
  )

  return {
    changes: computed(() => findings.value?.changes ?? []),
    chosen,
    isFilledIn,
  }
}
