import type { ServerCopies, StateReport } from '@/src/main/account'
import type { DesktopTask } from '@/src/main/tasks'

/**
 * Tells the server that no agent works on an application any more. Made before the turn ends: what
 * its end settles is taken back there, too.
 */
export function restReporter({ tell }: Pick<ServerCopies, 'tell'>, task: DesktopTask) {
  const { todo, submissionConfirmation: card } = task
  return (outcome: Pick<StateReport, 'error' | 'stopped'>): void => {
    if (task.kind !== 'application' || !task.serverTask || task.status === 'completed') return
    const settled = {
      ...(todo && !task.todo && { attention: null }),
      ...(card !== task.submissionConfirmation && {
        submissionConfirmation: task.submissionConfirmation,
      }),
    }
    void tell(task, { status: 'IDLE', ...outcome, ...settled }).catch(() => {})
  }
}

/**
 * The same for a run that ended with the client: what its user had done by then is settled here, and still
 * waits for them there.
 */
export async function reportInterrupted(
  { tell }: Pick<ServerCopies, 'tell'>,
  task: DesktopTask,
): Promise<void> {
  if (!task.serverTask) return
  await tell(task, {
    status: 'IDLE',
    stopped: true,
    ...(!task.todo && { attention: null }),
    ...(!task.submissionConfirmation && { submissionConfirmation: null }),
  }).catch(() => {})
}
