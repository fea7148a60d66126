import { reactive, ref, shallowRef } from 'vue'
import type { LocationQuery } from 'vue-router'
import type { AttributionMap } from '@/web/features/jobs'
import type { HallJob } from '@/web/model/jobs/hall-job'
import type { JobFacets } from '@/web/model/jobs/job-facets'
import { readJobFiltersFromQuery } from './job-hall-query'

/** `auto` is the best match first, as far as the server can rank; `recent` the newest. */
export type HallSort = 'auto' | 'recent'

/** The posting window when nobody asks for another one. */
export const DEFAULT_DAYS = 120

function dayBefore(now: Date, days: number): string {
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, 12)
  return day.toISOString().slice(0, 10)
}

/**
 * What all parts of the job hall work on. The page makes one and keeps it as long as it lives, behind
 * other pages, too. Each field has one part that writes it, named here; the others read.
 */
export function createHallState(query: LocationQuery, now = new Date()) {
  const defaultFrom = dayBefore(now, DEFAULT_DAYS)
  const filters = reactive(readJobFiltersFromQuery(query, defaultFrom))
  return {
    // The filters
    /** First day of posting of the default window. */
    defaultFrom,
    filters,
    /** What stands in the search box, sent or not. */
    search: ref(filters.q),
    sort: ref<HallSort>('auto'),
    /** The first filters are settled: until then no list is loaded and nothing is operated. */
    isReady: ref(false),

    // The list
    /** Names one ranking round of the server, whose pages belong together. */
    matchSession: ref(crypto.randomUUID() as string),
    jobs: shallowRef<HallJob[]>([]),
    total: ref(0),
    /** How many of them the ranking has put in order; null: all, or nobody said. */
    rankedTotal: ref<number | null>(null),
    /** What the server had to loosen. */
    notice: ref(''),
    hasMore: ref(true),
    isLoading: ref(false),
    isLoadingMore: ref(false),
    listError: ref(''),
    moreError: ref(''),
    attributions: shallowRef<AttributionMap>(new Map()),
    facets: shallowRef<JobFacets | null>(null),

    // The selection
    selected: shallowRef<HallJob | null>(null),
    /** Details stand beside the list; else they open in a sheet. */
    isSplit: ref(false),
    isSheetOpen: ref(false),
  }
}

export type HallState = ReturnType<typeof createHallState>
