import type { PositionCreateRequest } from '@/web/model/applications/position'
import { isSameJob, UNNAMED_JOB } from '@/web/model/applications/same-job'
import type { StoredPosition } from './timeline'

type Named = Pick<StoredPosition, 'companyName' | 'title'> & { url?: string | null | undefined }

const jobOf = ({ companyName: company, title, url }: Named) => ({ url, company, title })

/** The same job comes out of the job hall, by a pasted link, or typed in. */
export function findKnownPosition(
  positions: readonly StoredPosition[],
  asked: Named & { jobId?: number | null | undefined },
): StoredPosition | undefined {
  const { jobId } = asked
  return (
    positions.find((one) => jobId && one.jobId === jobId) ??
    positions.findLast((one) => !(jobId && one.jobId) && isSameJob(jobOf(one), jobOf(asked)))
  )
}

const isEmpty = (value: unknown) => value === undefined || value === null || value === ''

/** What one way to the job tells and the other didn't. */
export function missingFacts(known: StoredPosition, told: PositionCreateRequest) {
  const { source: _, ...facts } = told
  const news = Object.entries(facts).filter(
    ([name, fact]) => !isEmpty(fact) && isEmpty(known[name as keyof StoredPosition]),
  )
  const names = known.title === UNNAMED_JOB && { title: told.title, companyName: told.companyName }
  return { ...(Object.fromEntries(news) as Partial<typeof facts>), ...names }
}
