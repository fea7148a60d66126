import type { LocationQuery } from 'vue-router'
import { readSeoContinuation } from '@/web/core/tracking/seo-continuation'

/** Where the visitor came from, as events name it: `seo` stands for the public pages. */
export function readEntryContext(query: LocationQuery, uid?: number | null): string | undefined {
  const { from, seoEntry, onboarding } = query
  if (typeof from === 'string') return from.slice(0, 40)
  if (seoEntry === '1' || 'seoJourneyId' in readSeoContinuation(uid)) return 'seo'
  return onboarding === 'jobs' ? 'onboarding' : undefined
}
