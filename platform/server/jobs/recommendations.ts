import type { ServerParts } from '@/platform/server/parts'
import { fnv1a } from '@/web/model/hash'
import type { HallJob, JobRecommendations } from '@/web/model/jobs/hall-job'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'
import { candidateOf } from './candidate'
import { CLOSE, closenessOf } from './fit'
import { noticeOf, noticeOfMore } from './loosened'
import { canApply } from './obstacles'
import { searchJobs } from './search'
import { spread } from './spread'

const RECOMMENDED = 12
/** So many are looked at first, and no more are offered when none is what somebody looks for. */
const FEW = 3
/** Looking for others takes a moment; the first ones are there. */
const SEARCH_TIME = 2_500

interface Run {
  id: string
  readyAt: number
  /** What earlier runs have shown. */
  without: ReadonlySet<number>
  /** Chosen when the run is first read. */
  chosen?: Pick<JobRecommendations, 'items' | 'notice'>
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
      readyAt: latest.has(whose) ? clock.passed() + SEARCH_TIME : 0,
      without: new Set([
        ...(base?.without ?? []),
        ...(base?.chosen?.items ?? []).map(({ id }) => id),
      ]),
    }
    runs.set(run.id, run)
    latest.set(whose, run)
    return run
  }

  function chooseFor(
    { uid }: Asked,
    profile: ReturnType<typeof profileOf>,
    { without }: Run,
  ): NonNullable<Run['chosen']> {
    const dismissed = new Set(
      received.recommendationEvents.flatMap((one) =>
        one.uid === uid && one.event === 'dismiss' ? one.jobId : [],
      ),
    )
    const applied = new Set(store.tasks.of(uid).map(({ url }) => url))
    const query = { sort: 'match', applyType: 'website', page: 1, size: RECOMMENDED } as const
    const asking = profile && candidateOf(profile, clock.now())
    const found = searchJobs(jobs.values(), query, clock.now(), asking).jobs
    const offered = found.filter(
      (job) => job.status === 'open' && (!asking || canApply(job, asking)),
    )
    const isKnown = (job: HallJob) =>
      without.has(job.id) || dismissed.has(job.id) || applied.has(job.url)
    const open = offered.filter((job) => !isKnown(job))
    if (!asking) return { items: open.slice(0, RECOMMENDED) }
    const near = (least: number) => open.filter((job) => closenessOf(job, asking) >= least)
    const suiting = spread(near(CLOSE), RECOMMENDED)
    // A short honest list beats a long one, and none beats jobs that are far from everything.
    const others = near(0.4)
    const items = suiting.length > 0 ? suiting : others.slice(0, FEW)
    // "None" would be untrue of what they have been shown, or have applied for.
    const hadSome = offered.some((job) => isKnown(job) && closenessOf(job, asking) >= CLOSE)
    return { items, notice: hadSome ? noticeOfMore(items, asking) : noticeOf(items, asking, FEW) }
  }

  return {
    recommend(asked: Asked): JobRecommendations {
      const profile = profileOf(asked)
      // Whoever changes a profile, or has its résumé read, is chosen for anew.
      const said = profile && fnv1a(JSON.stringify([profile.record, profile.preferences]))
      const whose = profile ? `${profile.id}-${said}` : `of-${asked.uid}`
      const known = asked.isRefresh ? undefined : latest.get(whose)
      const run = known ?? begin(whose, asked)
      if (run.readyAt > clock.passed()) return { runId: run.id, items: [], status: 'generating' }
      const { items, notice } = (run.chosen ??= chooseFor(asked, profile, run))
      // Some may have closed since.
      const open = items.filter(({ id }) => jobs.get(id)?.status === 'open')
      return { runId: run.id, items: open, notice, status: 'ready' }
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
