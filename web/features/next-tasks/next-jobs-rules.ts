import type { ApplicationTask } from '@/web/model/applications/task'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { experimentBucket } from '@/web/model/usage/experiment'

export const nextJobsExperimentKey = 'first-task-next-jobs-v2-20261115'
const MOST_JOBS = 5

export const nextJobsFallbackVariant = (uid: string) =>
  experimentBucket(nextJobsExperimentKey, uid) < 500 ? 'control' : 'show'

/** Only beside the very first application: later ones have the job hall's own lists. */
export function isNextJobsEligible(
  { id, jobPosition, status, serviceCompletedAt }: ApplicationTask,
  tasks: readonly ApplicationTask[],
  uid: number | undefined,
): boolean {
  const isUnderWay = status !== 'CLOSED' || Boolean(serviceCompletedAt)
  const isOnlyOne = tasks.length === 1 && tasks[0]?.id === id
  return Boolean(uid && uid > 0 && jobPosition?.trim()) && isUnderWay && isOnlyOne
}

export const nextJobsPhase = ({ status, serviceCompletedAt }: ApplicationTask) =>
  status === 'SUCCEEDED' || serviceCompletedAt ? 'done' : 'waiting'

export const taskNeedsUser = (task: ApplicationTask): boolean =>
  // A question of the agent's stands in its conversation alone.
  task.status === 'IDLE' ||
  Boolean(task.attention ?? task.pendingSubmission) ||
  task.submissionConfirmation?.status === 'pending'

const brandOf = ({ brand, company }: Pick<HallJob, 'brand' | 'company'>) =>
  (brand || company).trim()

/** One open position of each other employer. */
export function pickSameDirectionJobs(
  jobs: readonly HallJob[],
  task: ApplicationTask,
  tasks: readonly ApplicationTask[],
): HallJob[] {
  const known = new Set([task, ...tasks].map(({ url }) => url))
  const brands = new Set([task.company])
  const picked = jobs.filter((job) => {
    const isNew = job.status === 'open' && job.url && !known.has(job.url)
    if (!isNew || job.company === task.company || brands.has(brandOf(job))) return false
    brands.add(brandOf(job))
    return true
  })
  return picked.slice(0, MOST_JOBS)
}
