import type { ServerCopies } from '@/src/main/account'
import { type DesktopTask, failQueued } from '@/src/main/tasks'
import { restReporter } from './report-rest'

type DropQueued = (task: DesktopTask, reason: string) => void

/** For what waited to start a run that cannot start: the task is the user's, on the server too. */
export function createDropQueued(copies: Pick<ServerCopies, 'report'>): DropQueued {
  return (task, reason) => {
    const reportRest = restReporter(copies, task)
    failQueued(task, reason)
    reportRest({ error: reason })
  }
}
