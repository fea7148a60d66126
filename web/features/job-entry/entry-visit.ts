import { useRoute, useRouter } from 'vue-router'
import {
  readSeoProductContinuation,
  saveSeoProductContinuation,
} from '@/web/core/entry/seo-product-continuation'
import { useUserStore } from '@/web/core/session/user-store'
import { seoFlowVersion } from '@/web/core/tracking/seo-embed'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { readRecommendationAttribution } from '@/web/features/jobs'
import type { UsageEventName } from '@/web/model/usage/usage-event-names'

export interface JobEntryOptions {
  jobId: number
  /** Inside another page, which goes on with the task by itself. */
  inline?: boolean
  /** Only settles the profile of a newcomer; starts nothing. */
  onboardingProfile?: boolean
  initialProfileId?: number | null
  /** Chosen before the login. */
  initialResumeFile?: File | null
  /** Begins with the few facts to type instead of a file. */
  preferQuick?: boolean
}

/** How the user came to this job, and what they had settled before. */
export function useEntryVisit({ jobId, inline = false }: JobEntryOptions) {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const tracking = useTracking()

  const from = typeof route.query['from'] === 'string' ? route.query['from'].slice(0, 40) : null
  let isOtherProfile = false

  /** What the public site handed over. */
  function findContinuation() {
    const found = readSeoProductContinuation(user.userInfo?.uid)
    return found?.jobId === jobId ? found : null
  }

  return {
    from,
    /** Who comes from the public site only confirms who applies. */
    confirms: inline || from === 'seo' || from === 'seo_hall',
    findContinuation,
    /** A reload goes on with the same choice. */
    rememberChoice(profileId: number, materialId: number | null): void {
      const known = findContinuation()
      if (known) saveSeoProductContinuation({ ...known, profileId, materialId })
    },
    findRecommendation: (profileId: number | null) =>
      isOtherProfile
        ? undefined
        : readRecommendationAttribution(route.query, jobId, profileId ?? undefined),
    /** It was made for another profile. */
    dropRecommendation(): void {
      isOtherProfile = true
      const kept = Object.entries(route.query).filter(([key]) => !key.startsWith('recommendation'))
      if (kept.length < Object.keys(route.query).length) {
        void router.replace({ query: Object.fromEntries(kept) })
      }
    },
    track: (eventType: UsageEventName, facts: Record<string, unknown> = {}): void => {
      const flow = inline ? { flowVersion: seoFlowVersion } : {}
      void tracking.track({ eventType, metadata: { jobId, ...facts, ...flow } })
    },
  }
}
export type EntryVisit = ReturnType<typeof useEntryVisit>
