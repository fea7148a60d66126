import {
  isSystemPrompt,
  stripSystemTimeSuffix,
  truncateText,
} from '@/web/model/agents/message-texts'
import type {
  DeliveryState,
  MessageDelta,
  TaskMessage,
} from '@/web/model/applications/task-message'
import { toolActivityLabel, toolLabel } from './tool-activity'

/** The assistant's reply while it streams in. */
export type StreamDraft = Omit<MessageDelta, 'done'>

const deliveryRanks: Record<DeliveryState, number> = {
  sending: 0,
  queued: 1,
  unconfirmed: 2,
  failed: 3,
  consumed: 4,
}

const guesses = new WeakSet<TaskMessage>()

/** What a page shows of a message until the server has said anything about it. */
export function asGuess(message: TaskMessage): TaskMessage {
  guesses.add(message)
  return message
}

function deliveryRank(message: TaskMessage): number {
  if (guesses.has(message)) return -1
  const { content } = message
  return content.type === 'text' ? deliveryRanks[content.delivery ?? 'consumed'] : 0
}

/** One copy of each message, in order. What the server says never falls back to an earlier delivery state. */
export function dedupeTaskMessages(messages: readonly TaskMessage[]): TaskMessage[] {
  const kept = new Map<string, TaskMessage>()
  for (const message of messages) {
    const known = kept.get(message.id)
    const lead = known ? deliveryRank(message) - deliveryRank(known) : 1
    if (lead > 0 || (lead === 0 && message.seq >= known!.seq)) kept.set(message.id, message)
  }
  return [...kept.values()].toSorted(
    (a, b) => a.turn - b.turn || a.seq - b.seq || a.createdAt.getTime() - b.createdAt.getTime(),
  )
}

/** The draft with one more piece; another attempt's piece begins anew, the last piece ends it. */
export function mergeStreamDelta(
  draft: StreamDraft | null,
  { done, ...piece }: MessageDelta,
): StreamDraft | null {
  if (done) return null
  if (draft?.attemptId !== piece.attemptId) return piece
  return {
    ...draft,
    text: draft.text + piece.text,
    reasoning: draft.reasoning + piece.reasoning,
  }
}

/** What a list shows of a message; empty for what the system wrote in the user's name. */
export function messagePreviewLine({ role, turn, content }: TaskMessage): string {
  switch (content.type) {
    case 'text': {
      if (role !== 'user') return truncateText(content.text, 80)
      if (isSystemPrompt(turn, content.text)) return ''
      return truncateText(stripSystemTimeSuffix(content.text), 80)
    }
    case 'tool_call':
      return toolActivityLabel({ name: content.name, callContent: content })
    case 'tool_result': {
      const failure = content.interruptedBy ? '已中断' : '失败'
      return `${toolLabel(content.name)} ${content.isError ? failure : '完成'}`
    }
    case 'status':
      return content.reason ?? ''
    default:
      return `重试 ${content.retry}/${content.maxRetries}`
  }
}
