import { computed, nextTick, ref, watch } from 'vue'
import type { LocationQuery } from 'vue-router'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { GuestEntry } from '@/web/features/job-hall/guests/use-guest-entry'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallSort, HallState } from '@/web/features/job-hall/hall-state'
import {
  hasJobFilterQuery,
  type HallFilters,
  jobFilterQueryKey,
  noJobFilters,
  readJobFiltersFromQuery,
  stripSeoEntryFlag,
  writeJobFiltersToQuery,
} from '@/web/features/job-hall/job-hall-query'
import type { JobList } from '@/web/features/job-hall/use-job-list'
import { useProfileStore } from '@/web/features/profile'

interface HallFilterParts {
  state: HallState
  address: HallAddress
  list: JobList
  guests: GuestEntry
  /** Loads the first list; to be called once filters are settled. */
  showJobs: () => Promise<void>
}

const normalizeHallSort = (sort: unknown): HallSort => (sort === 'recent' ? 'recent' : 'auto')

/** What the hall is filtered by: where it begins, and how it stays in step with the address. */
export function useHallFilters({ state, address, list, showJobs }: HallFilterParts) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const { filters, sort, isReady } = state
  const loads = createFence()
  const profileFence = createFence(() => profiles.currentProfileId)
  const hasLoadFailed = ref(false)

  function apply(next: HallFilters, nextSort: HallSort): void {
    Object.assign(filters, next)
    sort.value = nextSort
  }

  function readAddress(query: LocationQuery): void {
    const isRanked = query['sort'] === 'auto' && Boolean(query['q'])
    const guestSort = isRanked ? 'auto' : 'recent'
    apply(
      readJobFiltersFromQuery(query, state.defaultFrom),
      user.isLoggedIn ? normalizeHallSort(query['sort']) : guestSort,
    )
  }

  const withFilters = () =>
    address.changeQuery((query) => ({
      ...writeJobFiltersToQuery(query, filters),
      sort: sort.value,
    }))

  /** Settles the first filters. A forced load takes those of the profile, whatever the address says. */
  async function load({ force = false } = {}): Promise<void> {
    const isNewest = loads.enter()
    isReady.value = false
    list.clear()
    list.startRound()
    state.selected.value = null
    if (user.isLoggedIn && !profiles.loaded) await profiles.fetchProfiles()
    if (!isNewest()) return
    // Only now it is known whose filters these are.
    const current = profileFence.join()
    const { query } = address.seen.value
    if (force || !hasJobFilterQuery(query)) {
      apply({ ...noJobFilters(), postedFrom: state.defaultFrom }, 'auto')
    } else {
      readAddress(query)
    }
    await nextTick()
    if (!isNewest() || !current()) return
    isReady.value = true
    if (user.isLoggedIn) {
      void address.changeQuery((known) => ({
        ...stripSeoEntryFlag(writeJobFiltersToQuery(known, filters)),
        sort: sort.value,
      }))
    }
    await showJobs()
  }

  watch([filters, sort], () => void (isReady.value && withFilters()), { deep: true })
  watch(
    () => {
      const { viewJob: _, ...query } = address.seen.value.query
      return jobFilterQueryKey(query)
    },
    () => {
      const { query } = address.seen.value
      if (!isReady.value) return
      if (hasJobFilterQuery(query)) readAddress(query)
      else void load()
    },
  )
  watch(
    () => profiles.currentProfileId,
    (_, previous) => void ((previous !== null || isReady.value) && load({ force: true })),
  )

  return {
    load,
    hasLoadFailed,
    /** Something narrows the list. */
    isNarrowed: computed(() => JSON.stringify(filters) !== JSON.stringify(noJobFilters())),
    clear: () => apply(noJobFilters(), sort.value),
    filterByPreferences: async () => {},
    save: async () => {},
  }
}
