import { isTerminalTaskStatus } from '@/web/features/tasks'
import type { TaskStatus } from '@/web/model/applications/task'
import type { TaskMessage } from '@/web/model/applications/task-message'

/** A working agent that says nothing for longer may have said something that got lost. */
const LONGEST_SILENCE = 6_000

const isUnsettled = ({ content }: TaskMessage) =>
  content.type === 'text' && ['sending', 'queued', 'unconfirmed'].includes(content.delivery ?? '')

interface Shown {
  status: TaskStatus | undefined
  messages: readonly TaskMessage[]
  isConnected: boolean
  /** Milliseconds since the task's last event. */
  quietFor: number
}

/** Whether what the page shows may be out of date. */
export function isCatchUpDue({ status, messages, isConnected, quietFor }: Shown): boolean {
  if (messages.some(isUnsettled)) return true
  if (isTerminalTaskStatus(status)) return false
  if (!isConnected || status === undefined) return true
  return status === 'RUNNING' && quietFor > LONGEST_SILENCE
}
