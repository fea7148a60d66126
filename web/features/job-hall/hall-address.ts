import { onScopeDispose, shallowRef, watch } from 'vue'
import { type LocationQueryRaw, onBeforeRouteLeave, useRouter } from 'vue-router'
import { useUserStore } from '@/web/core/session/user-store'
import { jobFilterQueryKey } from './job-hall-query'
import { rememberJobHallPath } from './job-hall-return'

/**
 * The hall's address as it was last seen. The page lives on behind others: then it neither reads
 * their address nor writes its own.
 */
export function useHallAddress() {
  const router = useRouter()
  const user = useUserStore()
  const seen = shallowRef(router.currentRoute.value)
  /** On its way into the address. Whoever changes it next builds on this. */
  let wanted: LocationQueryRaw | undefined
  let isLeaving = false

  watch(
    router.currentRoute,
    (route) => {
      if (route.name !== 'jobs') return
      seen.value = route
      // A link to one job leads on at once: coming back by it, nobody would ever see the list.
      if (!('job' in route.query)) rememberJobHallPath(user.userInfo?.uid, route.fullPath)
    },
    { flush: 'sync', immediate: true },
  )
  // A write now would call the user back from the page that is being loaded.
  onBeforeRouteLeave(() => {
    isLeaving = true
  })
  onScopeDispose(router.afterEach(() => void (isLeaving = false)))

  const isCurrent = () => router.currentRoute.value.name === 'jobs' && !isLeaving

  /** Replaces the query when the change says something else than the address does; a step can be taken back. */
  async function changeQuery(
    change: (query: LocationQueryRaw) => LocationQueryRaw,
    isStep = false,
  ): Promise<void> {
    if (!isCurrent()) return
    const known = wanted ?? seen.value.query
    const next = change(known)
    if (jobFilterQueryKey(next) === jobFilterQueryKey(known)) return
    wanted = next
    try {
      await router[isStep ? 'push' : 'replace']({ name: 'jobs', query: next })
    } finally {
      if (wanted === next) wanted = undefined
    }
  }

  /** Closes what the rest of the query has opened over the list. */
  function closeTo(query: LocationQueryRaw): void {
    // Opened over this very list: the next step back leads on, not to the same list once more.
    if (history.state?.back === router.resolve({ query }).fullPath) router.back()
    else void changeQuery(() => query)
  }

  return { seen, isCurrent, changeQuery, closeTo }
}

export type HallAddress = ReturnType<typeof useHallAddress>
