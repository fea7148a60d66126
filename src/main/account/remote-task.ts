import type { DesktopTask } from '@/src/main/tasks'
import { ServerError } from './server'

type Marked = Pick<DesktopTask, 'serverTask'>

const hasStatus = (error: unknown, status: number) =>
  error instanceof ServerError && error.status === status

/** True when a copy that was there already proved to be this client's own. */
export async function ensureRemoteTask(
  task: Marked,
  create: () => Promise<unknown>,
  verify: () => Promise<boolean> = async () => true,
): Promise<boolean> {
  if (task.serverTask) return false
  let claimed = false
  try {
    await create()
  } catch (error) {
    claimed = hasStatus(error, 409) && (await verify().catch(() => false))
    if (!claimed) throw error
  }
  task.serverTask = true
  return claimed
}

/** False when the server never had the task. */
export async function closeRemoteTask(
  task: Marked,
  close: () => Promise<unknown>,
): Promise<boolean> {
  try {
    await close()
    task.serverTask = true
  } catch (error) {
    if (!hasStatus(error, 404)) throw error
    task.serverTask = false
  }
  return task.serverTask
}
