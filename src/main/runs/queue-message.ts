import type { DesktopTask, PendingInput } from '@/src/main/tasks'
import type { DesktopTaskMessage } from '@/web/model/client/desktop-task'

/** Lets a message of the user start the next run of its task. */
export function queueMessage(
  task: DesktopTask,
  { id, text, attachmentFiles = [] }: Readonly<DesktopTaskMessage>,
): PendingInput {
  const input: PendingInput = {
    text,
    messageId: id,
    profile: task.profile,
    profileId: task.profileId,
    attachments: task.messages.flatMap((message) => message.attachmentFiles ?? []),
    userMessage: true,
    newAttachments: attachmentFiles,
  }
  task.pending = [...task.pending, input]
  return input
}
