import { useUserStore } from '@/web/core/session/user-store'
import { useHallApplying } from './applying/use-hall-applying'
import { useHallFilters } from './filters/use-hall-filters'
import { useGuestEntry } from './guests/use-guest-entry'
import { useHallAddress } from './hall-address'
import { createHallState } from './hall-state'
import { useJobLink } from './use-job-link'
import { useJobList } from './use-job-list'
import { useJobSelection } from './use-job-selection'

/**
 * The job hall's parts over one state. They need each other both ways, so they meet here: each gets
 * the others' operations, and none imports another.
 */
export function useJobHall() {
  const user = useUserStore()
  const address = useHallAddress()
  useJobLink(address)
  const state = createHallState(address.seen.value.query)
  const list = useJobList(state)
  const selection = useJobSelection(state, list, address)

  const guests = useGuestEntry({
    state,
    address,
    filterByPreferences: () => filters.filterByPreferences(),
    saveFilters: () => filters.save(),
    track: (job) => applying.track(job),
  })
  const applying = useHallApplying({ state, guests })
  const filters = useHallFilters({ state, address, list, guests, showJobs })

  /** Once the first filters are settled. */
  async function showJobs(): Promise<void> {
    if (user.isLoggedIn) void guests.resume()
    await list.load()
    await selection.openPending()
  }

  return { state, address, list, selection, filters, applying, guests }
}

export type JobHall = ReturnType<typeof useJobHall>
