import { onScopeDispose, watch } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { getJobFacets, listJobs, mergeRecommendationAttributions } from '@/web/features/jobs'
import { useProfileStore } from '@/web/features/profiles'
import type { HallJob, HallJobPage } from '@/web/model/jobs/hall-job'
import type { ApplyType } from '@/web/model/jobs/job-vocabulary'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'
import type { HallState } from './hall-state'
import { buildListRequest, PAGE_SIZE, pageableJobCount } from './list-request'
import { trackRecommendationEvent } from './recommendation-events'
import { createReplyCache } from './reply-cache'
import { useMatchReasons } from './use-match-reasons'

/** A burst of changes becomes one request. */
const RELOAD_DELAY = 180

function failureOf(error: unknown, appending: boolean): string {
  if (error instanceof ApiError) {
    if (error.serverMessage) return error.serverMessage
    if (error.kind === 'refused') return appending ? '加载更多岗位失败' : '加载岗位失败'
  }
  return '岗位库暂时不可用，请稍后再试'
}

/** The jobs that the server finds for the hall's filters, page by page. */
export function useJobList(state: HallState) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const { explain, explained, forget: forgetReasons } = useMatchReasons()
  const replies = createReplyCache<HallJobPage>()

  const findProfile = () => (user.isLoggedIn ? profiles.currentProfileId : null)
  const loads = createFence(findProfile)
  let page = 1
  let request = new AbortController()
  /** What is asked about the jobs of one list ends with it. */
  let about = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Ends what runs; whatever of it still arrives is too late. */
  function stop() {
    clearTimeout(timer)
    request.abort()
    request = new AbortController()
    return loads.enter()
  }
  function endQuestions() {
    about.abort()
    about = new AbortController()
  }

  function begin(appending: boolean) {
    const current = stop()
    state.moreError.value = ''
    if (appending) {
      state.isLoadingMore.value = true
    } else {
      endQuestions()
      state.isLoading.value = true
      state.listError.value = ''
    }
    return current
  }

  /** Loads the first page, or the next one to append. */
  async function load({ appending = false } = {}): Promise<void> {
    const { isReady, isLoading, isLoadingMore, hasMore } = state
    if (!isReady.value) return
    if (appending && (isLoading.value || isLoadingMore.value || !hasMore.value)) return
    const current = begin(appending)
    const query = buildListRequest({
      page: appending ? page + 1 : 1,
      filters: state.filters,
      sort: state.sort.value,
      matchSession: state.matchSession.value,
      profileId: findProfile(),
    })
    const key = JSON.stringify(query)
    try {
      const reply = replies.find(key) ?? (await listJobs(query, request.signal))
      if (!current()) return
      take(reply, appending)
      replies.keep(key, reply)
    } catch (error) {
      if (!current()) return
      const failure = appending ? state.moreError : state.listError
      failure.value = tellInPlace(error, failureOf(error, appending))
    } finally {
      if (current()) {
        isLoading.value = false
        isLoadingMore.value = false
      }
    }
  }

  function take(reply: HallJobPage, appending: boolean): void {
    attribute(reply, appending)
    const known = new Set(appending ? state.jobs.value.map(({ id }) => id) : [])
    const added = reply.items.filter(({ id }) => !known.has(id))
    state.jobs.value = appending ? [...state.jobs.value, ...added] : reply.items
    void explain(added, findProfile(), about.signal)

    page = appending ? page + 1 : 1
    state.total.value = reply.total
    state.rankedTotal.value = reply.rankedTotal ?? null
    state.notice.value = reply.notice ?? ''
    // Pages that bring nothing new would go on for ever.
    const reachable = pageableJobCount(reply.total, reply.rankedTotal)
    state.hasMore.value = added.length > 0 && page * PAGE_SIZE < reachable
  }

  function attribute({ items, runId }: HallJobPage, appending: boolean): void {
    if (!user.isLoggedIn) {
      state.attributions.value = new Map()
      return
    }
    if (!runId) throw new Error('A signed-in list names no run')
    const order = state.sort.value === 'recent' ? 'recent' : 'recommended'
    const listed = { jobs: items, runId, order, appending } as const
    state.attributions.value = mergeRecommendationAttributions(state.attributions.value, listed)
  }

  /** Takes the list away, as if its first page were on its way. */
  function clear(): void {
    stop()
    endQuestions()
    state.jobs.value = []
    state.attributions.value = new Map()
    state.hasMore.value = true
    state.isLoading.value = true
    state.isLoadingMore.value = false
    state.listError.value = ''
    state.moreError.value = ''
  }

  /** Begins a new ranking round; what was kept of the old one is not shown again. */
  function startRound(): void {
    replies.forget()
    forgetReasons()
    state.matchSession.value = crypto.randomUUID()
  }

  /** Only what differs is a change: an address may bring the same filters again. */
  const wanted = () => JSON.stringify([state.filters, state.sort.value, state.matchSession.value])
  watch(wanted, () => {
    if (!state.isReady.value) return
    clear()
    timer = setTimeout(load, RELOAD_DELAY)
  })

  const facets = createFence()
  async function loadFacets(): Promise<void> {
    const current = facets.enter()
    try {
      // The filter holds a word of the vocabulary or nothing.
      const found = await getJobFacets((state.filters.applyType || undefined) as ApplyType)
      if (current()) state.facets.value = found
    } catch {
      // The controls keep the choices that they have.
    }
  }
  watch(() => state.filters.applyType, loadFacets)

  function report(job: HallJob, event: RecommendationEvent['event']): void {
    const attribution = state.attributions.value.get(job.id)
    if (attribution) trackRecommendationEvent({ ...attribution, event })
  }

  onScopeDispose(() => {
    stop()
    about.abort()
    facets.enter()
  })

  return {
    load,
    clear,
    startRound,
    loadFacets,
    report,
    reportSeen: (job: HallJob) => report(job, 'impression'),
    explained,
  }
}

export type JobList = ReturnType<typeof useJobList>
