import { shallowReactive } from 'vue'
import { analyzeJobMatch } from '@/web/features/jobs'
import type { HallJob } from '@/web/model/jobs/hall-job'
import type { JobFitReason } from '@/web/model/jobs/job-fit'

const MOST_AT_ONCE = 10
/** Before those that were not ready are asked for again; then nobody waits for them any longer. */
const PAUSES = [1_500, 2_500, 4_000, 6_000, 10_000, 15_000, 30_000]

const isUnexplained = ({ match }: HallJob) => match && !match.reason && !match.gap

const pause = (delay: number, signal: AbortSignal) =>
  new Promise<void>((done) => {
    const timer = setTimeout(done, delay)
    signal.addEventListener('abort', () => {
      clearTimeout(timer)
      done()
    })
  })

/** Why the listed jobs fit: the list itself only brings scores. */
export function useMatchReasons() {
  /** By job. Apart from the list, so that no card is drawn anew for a text that only details show. */
  const reasons = shallowReactive(new Map<number, JobFitReason>())

  async function explainSome(profileId: number, jobIds: number[], signal: AbortSignal) {
    let pending = jobIds
    for (const delay of PAUSES) {
      const answer = await analyzeJobMatch({ profileId, jobIds: pending }, signal)
      if (signal.aborted) return
      for (const item of answer.items) reasons.set(item.id, item)
      pending = answer.pending
      if (pending.length === 0) return
      await pause(delay, signal)
      if (signal.aborted) return
    }
  }

  /** Asks for the reasons of newly listed jobs until they are known or the signal ends it. */
  async function explain(jobs: readonly HallJob[], profileId: number | null, signal: AbortSignal) {
    if (profileId === null) return
    const ids = jobs.filter(isUnexplained).map(({ id }) => id)
    try {
      for (let start = 0; start < ids.length; start += MOST_AT_ONCE) {
        await explainSome(profileId, ids.slice(start, start + MOST_AT_ONCE), signal)
      }
    } catch {
      // The scores stand without their reasons.
    }
  }

  /** The job with what is known of its match by now. */
  const explained = (job: HallJob): HallJob => {
    const found = reasons.get(job.id)
    if (!job.match || !found) return job
    return { ...job, match: { ...job.match, reason: found.reason, gap: found.gap } }
  }

  return { explain, explained, forget: () => reasons.clear() }
}
