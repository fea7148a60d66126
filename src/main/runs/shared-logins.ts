import { type ClientState, currentTask, type DesktopTask } from '@/src/main/tasks'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'
import type { GoOn } from './go-on'
import { hostOf } from './host-of'
import type { TaskControls } from './leases'

export interface SharedLoginParts {
  state: ClientState
  leases: Pick<TaskControls, 'onEnd'>
  goOn: Pick<GoOn, 'afterLogin'>
  /** Their pages still say that nobody is logged in. */
  reopenPage: (task: DesktopTask) => Promise<unknown>
}

const WORKED_ON: readonly string[] = ['needs_user', 'idle', 'completed']

const isAtDoor = ({ todo }: DesktopTask) => manualAttentionKind(todo) === 'login'

/** One login opens a site to all applications that wait there for theirs. */
export function shareLogins({ state, leases, goOn, reopenPage }: SharedLoginParts): void {
  const atDoor = new Set<string>()

  async function letIn(task: DesktopTask): Promise<void> {
    await reopenPage(task)
    goOn.afterLogin(task.id)
  }

  leases.onEnd((taskId) => {
    const task = state.tasks.get(taskId)
    const wasAtDoor = atDoor.delete(taskId)
    if (!task) return
    if (isAtDoor(task)) atDoor.add(taskId)
    else if (wasAtDoor && WORKED_ON.includes(task.status)) {
      // Who is looking at a login may be in the middle of it.
      const others = [...state.tasks.values()].filter(
        (one) => isAtDoor(one) && one.epoch === null && one !== currentTask(state),
      )
      const host = hostOf(state, task)
      for (const one of others) if (hostOf(state, one) === host) letIn(one).catch(() => {})
    }
  })
}
