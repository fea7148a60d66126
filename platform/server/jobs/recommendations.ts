import type { ServerParts } from '@/platform/server/parts'
import type { HallJob, JobRecommendations } from '@/web/model/hall-job'
import type { RecommendationEvent } from '@/web/model/recommendation'
import { candidateOf } from './fit'
import { searchJobs } from './search'

const RECOMMENDED = 12
/** Looking for others takes a moment; the first ones are there. */
const SEARCH_TIME = 2_500

interface Run {
  id: string
  readyAt: number
  /** What earlier runs have shown. */
  without: ReadonlySet<number>
  /** Chosen when the run is first read. */
  items?: HallJob[]
}

interface Asked {
  uid: number
  profileId: number | undefined
  isRefresh: boolean
  baseRunId: string | undefined
}

/** The jobs that suit a profile best, in runs that go on from each other. */
export function createRecommendations({ state, store, clock }: ServerParts) {
  const { jobs, received } = state
  const runs = new Map<string, Run>()
  const latest = new Map<string, Run>()

  function profileOf({ uid, profileId }: Asked) {
    if (profileId) return store.profiles.own(uid, profileId)
    const all = store.profiles.of(uid)
    return all.find(({ isDefault }) => isDefault) ?? all[0]
  }

  function begin(whose: string, asked: Asked): Run {
    const base = runs.get(asked.baseRunId ?? '')
    const run = {
      id: `recommended-${whose}-${runs.size + 1}`,
      readyAt: latest.has(whose) ? clock.now() + SEARCH_TIME : 0,
      without: new Set([...(base?.without ?? []), ...(base?.items ?? []).map(({ id }) => id)]),
    }
    runs.set(run.id, run)
    latest.set(whose, run)
    return run
  }

  function chooseFor({ uid }: Asked, profile: ReturnType<typeof profileOf>, { without }: Run) {
    const dismissed = new Set(
      received.recommendationEvents.flatMap((one) =>
        one.uid === uid && one.event === 'dismiss' ? one.jobId : [],
      ),
    )
    const query = { sort: 'match', applyType: 'website', page: 1, size: RECOMMENDED } as const
    const asking = profile && candidateOf(profile)
    const found = searchJobs(jobs.values(), query, clock.now(), asking).jobs
    return found
      .filter(({ id, status }) => status === 'open' && !without.has(id) && !dismissed.has(id))
      .slice(0, RECOMMENDED)
  }

  return {
    recommend(asked: Asked): JobRecommendations {
      const profile = profileOf(asked)
      const whose = profile ? `${profile.id}` : `of-${asked.uid}`
      const known = asked.isRefresh ? undefined : latest.get(whose)
      const run = known ?? begin(whose, asked)
      if (run.readyAt > clock.now()) return { runId: run.id, items: [], status: 'generating' }
      run.items ??= chooseFor(asked, profile, run)
      return { runId: run.id, items: run.items, status: 'ready' }
    },
    /** Counts once, however often a page that got no answer repeats it. */
    report(uid: number, event: RecommendationEvent) {
      const isSame = (known: RecommendationEvent & { uid: number }) =>
        known.uid === uid &&
        known.runId === event.runId &&
        known.jobId === event.jobId &&
        known.event === event.event
      if (!received.recommendationEvents.some(isSame)) {
        received.recommendationEvents.push({ ...event, uid })
      }
    },
  }
}
