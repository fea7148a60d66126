import type { ServerCopies } from '@/src/main/account'
import { type DesktopTask, failQueued, loseForm, queueTask } from '@/src/main/tasks'
import { restReporter } from './report-rest'

type Copies = Pick<ServerCopies, 'tell'>
type DropQueued = (task: DesktopTask, reason: string) => void

/** For what waited to start a run that cannot start: the task is the user's, on the server too. */
export function createDropQueued(copies: Copies): DropQueued {
  return (task, reason) => {
    const reportRest = restReporter(copies, task)
    failQueued(task, reason)
    reportRest({ error: reason })
  }
}

/** For what starts by itself once its user has seen to the reason, of which the server hears once. */
export function createHoldQueued(copies: Copies): DropQueued {
  return (task, reason) => {
    const isNews = task.attention !== reason
    const reportRest = restReporter(copies, task)
    queueTask(task, '', reason)
    if (isNews) reportRest({ error: reason })
  }
}

/** For a page that is opened anew: what its user was to approve of or to press there is withdrawn, on the server too. */
export function createLoseForm(copies: Copies) {
  return (task: DesktopTask): void => {
    const { submissionConfirmation: card, todo } = task
    const reportRest = restReporter(copies, task)
    loseForm(task)
    if (card !== task.submissionConfirmation || todo !== task.todo) reportRest({})
  }
}
