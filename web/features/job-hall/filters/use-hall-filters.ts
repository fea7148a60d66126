import { computed, nextTick, onActivated, ref, shallowRef, watch } from 'vue'
import { type LocationQueryRaw, useRouter } from 'vue-router'
import { tellInPlace } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { GuestEntry } from '@/web/features/job-hall/guests/use-guest-entry'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallSort, HallState } from '@/web/features/job-hall/hall-state'
import {
  hasJobFilterQuery,
  type HallFilters,
  jobFilterFields,
  jobFilterQueryKey,
  noJobFilters,
  readJobFiltersFromQuery,
  stripSeoEntryFlag,
  writeJobFiltersToQuery,
} from '@/web/features/job-hall/job-hall-query'
import { rememberJobHallPath } from '@/web/features/job-hall/job-hall-return'
import type { JobList } from '@/web/features/job-hall/use-job-list'
import { preferenceApi, useProfileStore } from '@/web/features/profiles'
import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { advancedChange, filterChips } from './filter-chips'
import {
  filtersFromPreferences,
  firstFilters,
  hasWishes,
  normalizeHallSort,
  withSoundDays,
} from './filter-records'
import { hallFilterApi, useSavedFilters } from './use-saved-filters'

interface HallFilterParts {
  state: HallState
  address: HallAddress
  list: JobList
  guests: GuestEntry
  /** Loads the first list; to be called once filters are settled. */
  showJobs: () => Promise<void>
}

const knownSorts: unknown[] = ['auto', 'top_match', 'recent']

/** What the hall is filtered by: where it begins, and how it stays in step with the address. */
export function useHallFilters({ state, address, list, guests, showJobs }: HallFilterParts) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const router = useRouter()
  const { track } = useTracking()
  const { filters, sort, isReady, defaultFrom } = state
  const saved = useSavedFilters(state, address)

  const loads = createFence()
  const hasLoadFailed = ref(false)
  const preferences = shallowRef<JobPreferences | null>(null)

  /** Touches only what differs: each touched filter brings a new list. */
  function apply({ companies, ...texts }: HallFilters, nextSort: HallSort = sort.value): void {
    for (const field of jobFilterFields) filters[field] = texts[field]
    if (companies.join('\n') !== filters.companies.join('\n')) filters.companies = companies
    sort.value = nextSort
  }

  /** What the user changes by a control. */
  function change(next: HallFilters): void {
    const metadata = advancedChange(filters, next)
    apply(next)
    if (metadata) void track({ eventType: TrackingEventType.JOB_HALL_FILTER_CHANGED, metadata })
  }

  function readAddress(otherwise: HallSort): void {
    const { query } = address.seen.value
    const named = query['sort']
    const next = withSoundDays(readJobFiltersFromQuery(query, defaultFrom))
    if (user.isLoggedIn) {
      apply(next, knownSorts.includes(named) ? normalizeHallSort(named) : otherwise)
    } else {
      // Without a profile only a search can be ranked.
      apply(next, named === 'auto' && next.q ? 'auto' : 'recent')
    }
  }

  const withFilters = (query: LocationQueryRaw): LocationQueryRaw => ({
    ...writeJobFiltersToQuery(query, filters),
    sort: sort.value,
  })
  const writeAddress = () =>
    address.changeQuery((query) => ('job' in query ? query : withFilters(query)))

  async function readProfile(profileId: number | null) {
    if (profileId === null) return [null, null] as const
    return Promise.all([
      preferenceApi.read({ id: profileId }, { aside: true }),
      hallFilterApi.read({ id: profileId }, { aside: true }),
    ])
  }

  /** The profile's own filters, or those that the address names. */
  function begin([wishes, kept]: Awaited<ReturnType<typeof readProfile>>, force: boolean): void {
    const { query } = address.seen.value
    const isOnboarding = query['onboarding'] === 'jobs'
    const base = firstFilters(isOnboarding ? null : kept, defaultFrom)
    const baseSort = normalizeHallSort(kept?.sort)
    preferences.value = wishes
    apply(base, baseSort)
    saved.begin(base)
    if (!force && !isOnboarding && hasJobFilterQuery(query)) readAddress(baseSort)
  }

  /** The address that the settled filters have; the way back when another page is on show. */
  function settleAddress(): void {
    const settled = (query: LocationQueryRaw) => {
      const next = stripSeoEntryFlag(withFilters(query))
      if (next['onboarding'] === 'jobs') delete next['onboarding']
      return next
    }
    const { query } = address.seen.value
    if ('job' in query) return
    if (address.isCurrent()) {
      void address.changeQuery(settled)
    } else {
      const { fullPath } = router.resolve({ name: 'jobs', query: settled(query) })
      rememberJobHallPath(user.userInfo?.uid, fullPath)
    }
  }

  function stopList(): void {
    isReady.value = false
    preferences.value = null
    list.clear()
    list.startRound()
    state.selected.value = null
  }

  /** What the signed-in user's hall begins with; false when that was overtaken or failed. */
  async function beginWithProfile(current: StillCurrent, force: boolean): Promise<boolean> {
    await profiles.whenLoaded()
    if (!current()) return false
    const profileId = profiles.currentProfileId
    try {
      const known = await readProfile(profileId)
      if (!current()) return false
      if (profileId !== profiles.currentProfileId) return await beginWithProfile(current, force)
      hasLoadFailed.value = false
      begin(known, force)
      return true
    } catch (error) {
      if (!current()) return false
      if (hasLoadFailed.value) {
        // Jobs can be found without them, however long the server fails to read them.
        hasLoadFailed.value = tellInPlace(error, false)
        toast.info('暂时读不到档案里保存的筛选，先显示岗位')
        begin([null, null], force)
        return true
      }
      state.isLoading.value = false
      hasLoadFailed.value = tellInPlace(error, true)
      state.listError.value = '暂时无法读取档案筛选，请重试'
      return false
    }
  }

  /** Settles the first filters. A forced load takes those of the profile, whatever the address says. */
  async function load({ force = false } = {}): Promise<void> {
    const current = loads.enter()
    stopList()
    if (user.isLoggedIn) {
      if (!(await beginWithProfile(current, force))) return
    } else {
      readAddress('recent')
      saved.begin(null)
    }
    // The changes so far are the first filters: they bring no list of their own.
    await nextTick()
    if (!current()) return
    isReady.value = true
    if (user.isLoggedIn) settleAddress()
    await showJobs()
  }

  watch([filters, sort], () => void (isReady.value && writeAddress()), { deep: true })
  // While the page was behind another one its filters may have changed.
  onActivated(() => void (isReady.value && user.isLoggedIn && writeAddress()))
  watch(
    () => {
      const { viewJob: _, ...query } = address.seen.value.query
      return jobFilterQueryKey(query)
    },
    () => {
      const { query } = address.seen.value
      if (!isReady.value || 'job' in query) return
      if (hasJobFilterQuery(query)) readAddress(sort.value)
      else void load()
    },
  )
  watch(
    () => profiles.currentProfileId,
    (_, previous) => void ((previous !== null || isReady.value) && load({ force: true })),
  )

  /** They may have been changed on another page, since the hall was opened. */
  async function refreshPreferences(): Promise<void> {
    const profileId = profiles.currentProfileId
    if (profileId === null) return
    try {
      const wishes = await preferenceApi.read({ id: profileId }, { silent: true })
      if (profiles.currentProfileId === profileId) preferences.value = wishes
    } catch {
      // Those that are known will do.
    }
  }

  async function filterByPreferences(): Promise<void> {
    if (!user.isLoggedIn) {
      await guests.requestLogin('preferences')
      return
    }
    await refreshPreferences()
    const wished = filtersFromPreferences(preferences.value, defaultFrom)
    if (hasWishes(wished)) {
      change(wished)
      return
    }
    const next = address.seen.value.fullPath
    const query = { from: 'seo', intent: '设置求职偏好', tab: 'preferences', next }
    await router.push({ path: '/dashboard/profile', query })
  }

  const chips = computed(() => filterChips(filters, defaultFrom))

  return {
    load,
    hasLoadFailed,
    preferences,
    chips,
    isNarrowed: computed(() => chips.value.length > 0),
    change,
    clear(): void {
      state.search.value = ''
      change(noJobFilters())
    },
    filterByPreferences,
    isSaving: saved.isSaving,
    isChanged: saved.isChanged,
    canSave: saved.canSave,
    save: () => (user.isLoggedIn ? saved.save() : guests.requestLogin('save-filters')),
  }
}

export type HallFilterControls = ReturnType<typeof useHallFilters>
