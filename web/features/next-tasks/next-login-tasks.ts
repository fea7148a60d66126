import type { ApplicationTask } from '@/web/model/applications/task'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'

const isCloudTask = ({ browserProvider }: ApplicationTask) => browserProvider !== 'desktop'

/** Before that the notice above the page tells what else waits. */
const hasEnded = ({ status }: ApplicationTask) => status === 'SUCCEEDED' || status === 'CLOSED'

const waitsForLogin = (task: ApplicationTask) =>
  task.status === 'IDLE' &&
  Boolean(task.browserId) &&
  !task.pendingSubmission &&
  task.submissionConfirmation?.status !== 'pending' &&
  task.attention !== null &&
  manualAttentionKind(task.attention) !== null

const waitingSince = ({ attention }: ApplicationTask) => Date.parse(attention?.createdAt ?? '') || 0

/** The other cloud tasks of the same profile that wait for a login or a check, oldest first. */
export function nextLoginTasks(
  current: ApplicationTask,
  tasks: readonly ApplicationTask[],
): ApplicationTask[] {
  const { id, uid, profileId } = current
  if (!profileId || !isCloudTask(current) || !hasEnded(current)) return []
  return tasks
    .filter((task) => task.id !== id && task.uid === uid && task.profileId === profileId)
    .filter((task) => isCloudTask(task) && waitsForLogin(task))
    .toSorted((a, b) => waitingSince(a) - waitingSince(b) || (a.id < b.id ? -1 : 1))
}
