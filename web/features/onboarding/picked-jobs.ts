import type { HallJob } from '@/web/model/jobs/hall-job'

const MOST_PICKS = 3

/** The first few that an application can start from. */
export function pickJobs(recommended: readonly HallJob[]): HallJob[] {
  const open = recommended.filter(({ status, url }) => status === 'open' && url)
  return open
    .filter(({ id }, place) => open.findIndex((job) => job.id === id) === place)
    .slice(0, MOST_PICKS)
}
