import type { HallJob } from '@/web/model/jobs/hall-job'

/** Worse ones than these are no choice. */
const LOOKED_AT = 200

/** The best first, but not five times the same: who has several wishes finds something for each. */
export function spread(jobs: readonly HallJob[], most: number): HallJob[] {
  const left = jobs.slice(0, LOOKED_AT)
  const chosen: HallJob[] = []
  const worth = ({ match, categoryL3, company }: HallJob) =>
    (match?.score ?? 0) -
    5 * chosen.filter((one) => one.categoryL3 === categoryL3).length -
    3 * chosen.filter((one) => one.company === company).length
  while (left.length > 0 && chosen.length < most) {
    const best = left.reduce((a, b) => (worth(b) > worth(a) ? b : a))
    chosen.push(best)
    left.splice(left.indexOf(best), 1)
  }
  return chosen
}
