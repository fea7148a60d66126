import type { Clock } from '@/platform/server/clock'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'
import { FIRST_JOB, hasJustClosed, SAMPLE_JOBS, sampleJob } from './samples'

/**
 * All jobs by their id. Each is written when somebody first asks for it: a server that nobody asks
 * for jobs starts without them.
 */
export function createJobCatalogue(clock: Clock, site?: string) {
  const written = new Map<number, HallJobDetail>()
  const isSample = (id: number) =>
    Number.isInteger(id) && id >= FIRST_JOB && id < FIRST_JOB + SAMPLE_JOBS
  let all: HallJobDetail[] | undefined

  function get(id: number): HallJobDetail | undefined {
    if (!written.has(id) && isSample(id)) written.set(id, sampleJob(id, clock.now(), site))
    return written.get(id)
  }

  function set(id: number, job: HallJobDetail) {
    written.set(id, job)
    all = undefined
  }

  return {
    get,
    /** The same list until a job changes. */
    values(): readonly HallJobDetail[] {
      if (all) return all
      for (let id = FIRST_JOB; id < FIRST_JOB + SAMPLE_JOBS; id++) get(id)
      return (all = [...written.values()])
    },
    set,
    /** Looks at the employer's own page, as is done before an application. */
    isStillOpen(id: number): boolean {
      const job = get(id)
      if (job?.status === 'open' && hasJustClosed(id)) set(id, { ...job, status: 'closed' })
      return !job || get(id)?.status === 'open'
    },
  }
}

export type JobCatalogue = ReturnType<typeof createJobCatalogue>
