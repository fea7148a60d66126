import { parseUrl } from '@/web/core/parse-url'
import type { ApplicationTask } from '@/web/model/applications/task'

interface Followed {
  jobId?: number | null | undefined
  url?: string | null | undefined
  companyName: string
  title: string
}

/** Any of them tells that two records speak of the same opening. */
export const positionKeys = ({ jobId, url, companyName, title }: Followed): string[] => [
  ...(jobId ? [`id:${jobId}`] : []),
  ...(url ? [`url:${url}`] : []),
  `t:${companyName}|${title}`,
]

/** Two addresses of one page are often told apart by a slash at the end only. */
export function normalizeTaskUrl(text: string): string {
  const url = parseUrl(text)
  if (!url) return text
  url.pathname = url.pathname.replace(/\/$/, '')
  return url.href
}

const isActive = ({ status }: ApplicationTask) => status !== 'CLOSED' && status !== 'SUCCEEDED'

function isPreferred(task: ApplicationTask, known: ApplicationTask): boolean {
  if (isActive(task) !== isActive(known)) return isActive(task)
  return task.createdAt > known.createdAt
}

/** The task that speaks for each address: one under way before one that has ended, the newer first. */
export function latestTaskByUrl(tasks: readonly ApplicationTask[]): Map<string, ApplicationTask> {
  const latest = new Map<string, ApplicationTask>()
  for (const task of tasks) {
    if (!task.url) continue
    const url = normalizeTaskUrl(task.url)
    const known = latest.get(url)
    if (!known || isPreferred(task, known)) latest.set(url, task)
  }
  return latest
}

/** Whether the profile has an application to the job that the user has not given up. */
export const isAppliedFor = (
  { url }: { url: string },
  profileId: number,
  tasks: readonly ApplicationTask[],
): boolean =>
  tasks.some(
    (task) =>
      task.profileId === profileId &&
      task.status !== 'CLOSED' &&
      normalizeTaskUrl(task.url ?? '') === normalizeTaskUrl(url),
  )
