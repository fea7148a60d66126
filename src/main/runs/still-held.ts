import { type ClientState, type DesktopTask, ownsTask } from '@/src/main/tasks'
import type { TaskControls } from './leases'

export interface RunName {
  taskId: string
  epoch: string
}

interface HeldParts {
  state: ClientState
  leases: Pick<TaskControls, 'assert'>
}

/** The task of a run that may still act; otherwise an error that the agent reads. */
export function heldTask({ state, leases }: HeldParts, { taskId, epoch }: RunName): DesktopTask {
  const task = state.tasks.get(taskId)
  if (!ownsTask(state, task)) throw new Error('登录账户已经变化，任务已停止')
  leases.assert(taskId, epoch)
  if (task.epoch !== epoch || task.status !== 'running') throw new Error('任务已暂停')
  return task
}

/** Is this still mine? To be asked after every wait. */
export function stillHeld(parts: HeldParts, run: RunName): boolean {
  try {
    heldTask(parts, run)
    return true
  } catch {
    return false
  }
}
