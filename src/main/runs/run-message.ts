import { mergeAttachments } from '@/src/main/account'
import type { DesktopTask, PendingInput, RunProfile } from '@/src/main/tasks'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { formatQuestionAnswers, normalizeAskUserQuestions } from '@/web/model/agents/question'
import { rememberedOf, saidWithFiles } from '@/web/model/agents/said-before'
import type { DesktopTaskMessage } from '@/web/model/client/desktop-task'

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

/** The answer that the user gave on a question card, with its question. */
function answeredCard({ messages }: DesktopTask, { content }: DesktopTaskMessage): string {
  if (content?.type !== 'tool_result' || !content.questionAnswers) return ''
  const { callId, questionAnswers } = content
  const call = messages.find(
    (other) => other.content?.type === 'tool_call' && other.content.callId === callId,
  )
  const asked = call?.content?.type === 'tool_call' ? call.content.arguments : undefined
  const questions = normalizeAskUserQuestions(asked)
  return questions ? formatQuestionAnswers(questions, questionAnswers) : ''
}

/** Earlier words of a task: nobody else remembers them when a turn is over. */
export function historyOf(task: DesktopTask, messageId: string | null): RunMessage['history'] {
  const said = task.messages.flatMap((message): RunMessage['history'] => {
    const { id, role, delivery } = message
    const isWaiting = delivery === 'queued' || delivery === 'cancelled'
    const answer = answeredCard(task, message)
    const { content } = message
    const files = content?.type === 'text' ? (content.attachments ?? []) : []
    const text = answer || saidWithFiles(message.text, files)
    // Calls of tools stand among the agent's messages without words.
    if (id === messageId || isWaiting || !text.trim()) return []
    if (answer) return [{ role: 'user', text }]
    return role === 'user' || role === 'assistant' ? [{ role, text }] : []
  })
  return rememberedOf(said)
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
    form: task.form,
  }
}
