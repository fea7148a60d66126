import { addBrief, type DesktopTask, queueTask } from '@/src/main/tasks'

/** The agent's first order, with the profile that the task was made with. */
export function queueBrief(task: DesktopTask, brief: string): void {
  const { id: messageId, text } = addBrief(task, brief)
  const { profile, profileId, applicationAttachments: attachments } = task
  task.pending = [
    ...task.pending,
    { text, messageId, brief: true, profile, profileId, attachments },
  ]
  queueTask(task)
}
