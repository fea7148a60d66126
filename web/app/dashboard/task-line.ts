import { closedReasonText } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'

/** What happened last, or what the user is asked to do. */
export function taskLine(task: ApplicationTask): string | null | undefined {
  if (task.status === 'CLOSED') return closedReasonText(task)
  const asked = task.pendingSubmission?.instructions ?? task.attention?.action
  if (asked) return asked
  // The agent's tools have names for its makers only.
  return task.lastMessagePreview?.startsWith('🔧') ? null : task.lastMessagePreview
}
