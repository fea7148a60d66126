import { mergeAttachments } from '@/src/main/account'
import type { DesktopTask, PendingInput, RunProfile } from '@/src/main/tasks'
import type { RunMessage } from '@/web/model/agent-messages'

const REMEMBERED_MESSAGES = 16
const REMEMBERED_LENGTH = 2000

/** What a run works with: the profile as it was when its input was queued, and every file. */
export function runProfileOf(task: DesktopTask, input: PendingInput): RunProfile {
  return {
    text: input.profile ?? task.profile,
    id: input.profileId === undefined ? task.profileId : input.profileId,
    attachments: mergeAttachments(
      task.profileAttachments,
      task.applicationAttachments,
      input.attachments,
    ),
  }
}

/** Earlier words of a conversation; an application's agent starts from its page. */
export function historyOf(task: DesktopTask, messageId: string | null): RunMessage['history'] {
  if (task.kind === 'application') return []
  return task.messages
    .flatMap(({ id, role, text, delivery }) => {
      const isWaiting = delivery === 'queued' || delivery === 'cancelled'
      // Calls of tools stand among the agent's messages without words.
      if (id === messageId || isWaiting || !text.trim()) return []
      if (role !== 'user' && role !== 'assistant') return []
      return [{ role, text: text.slice(0, REMEMBERED_LENGTH) }]
    })
    .slice(-REMEMBERED_MESSAGES)
}

export type RunStart = Omit<RunMessage, 'type' | 'model' | 'skills'>

interface Place {
  url: string
  title: string
  viewport: RunMessage['viewport']
}

/** What the agent is told of its turn; the way to the model is added when the turn starts. */
export function runStart(task: DesktopTask, input: PendingInput, place: Place): RunStart {
  const { text: profile, id: profileId, attachments } = runProfileOf(task, input)
  return {
    ...place,
    kind: task.kind,
    taskId: task.id,
    epoch: task.epoch ?? '',
    ownerUid: task.ownerUid,
    text: input.text,
    profile,
    profileId,
    attachments: [...attachments],
    history: historyOf(task, input.messageId),
    brief: input.brief ?? false,
    userMessage: input.userMessage ?? false,
    confirmation: input.confirmation ?? null,
    newAttachments: [...(input.newAttachments ?? [])],
    attention: task.todo,
    confirmationState: task.submissionConfirmation,
    serviceCompleted: task.serviceCompleted,
  }
}
