import type { DesktopTask } from './desktop-task'

type Ending = Pick<DesktopTask, 'archived' | 'status'>

export function finishedTask(task: Ending | null | undefined): boolean {
  return !!task && (task.archived || task.status === 'closed' || task.status === 'completed')
}

export function applicationState(
  task: (Ending & Pick<DesktopTask, 'kind'>) | null | undefined,
): 'active' | 'finished' | null {
  if (task?.kind !== 'application') return null
  return finishedTask(task) ? 'finished' : 'active'
}
