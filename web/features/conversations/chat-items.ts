import { isUserAttentionTool, type StreamDraft } from '@/web/features/tasks'
import {
  isSystemPrompt,
  normalizeActArguments,
  serviceBusyRetryText,
  stripSystemTimeSuffix,
} from '@/web/model/agents/message-texts'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/agents/question-cards'
import type { TaskMessage, TaskMessageContent } from '@/web/model/applications/task-message'

type ContentOf<Type extends TaskMessageContent['type']> = Extract<
  TaskMessageContent,
  { type: Type }
>
export type TextContent = ContentOf<'text'>
export type ToolCallContent = ContentOf<'tool_call'>
export type ToolResultContent = ContentOf<'tool_result'>

export interface TextItem {
  kind: 'text'
  id: string
  message: TaskMessage
  content: TextContent
  role: 'user' | 'assistant'
  /** The reply is still being written. */
  streaming: boolean
}

/** One step of the agent: a call with its result, as far as they are known. */
export interface ToolItem {
  kind: 'tool'
  id: string
  call: TaskMessage | null
  callContent: ToolCallContent | null
  result: TaskMessage | null
  resultContent: ToolResultContent | null
  name: string
  createdAt: Date
  question?: QuestionBatch
}

export interface SystemItem {
  kind: 'system'
  id: string
  message: TaskMessage
  content: ContentOf<'status'> | ContentOf<'retry'>
}

/** One row of a conversation. */
export type ChatItem = TextItem | ToolItem | SystemItem

/** One block of a transcript: a stretch of the agent's work, or one row. */
export type ChatItemGroup =
  | { kind: 'process'; id: string; items: ChatItem[] }
  | { kind: 'message'; id: string; item: ChatItem }

function textItem(message: TaskMessage, content: TextContent): TextItem | null {
  const { id, role, turn } = message
  if (role !== 'user' && role !== 'assistant') return null
  const isUser = role === 'user'
  if (isUser && isSystemPrompt(turn, content.text)) return null
  const text = isUser ? stripSystemTimeSuffix(content.text) : content.text
  if (!text.trim() && !content.reasoning?.trim() && !content.attachments?.length) return null
  return { kind: 'text', id, message, content: { ...content, text }, role, streaming: false }
}

function toolItem(message: TaskMessage, { callId, name }: { callId: string; name: string }) {
  const nothing = { call: null, callContent: null, result: null, resultContent: null }
  const { createdAt } = message
  return { kind: 'tool', id: `tool:${callId}`, ...nothing, name, createdAt } satisfies ToolItem
}

/** The reply being written as a row; null before it has a word or a thought. */
export function streamingItem(draft: StreamDraft | null | undefined): TextItem | null {
  if (!draft?.text.trim() && !draft?.reasoning.trim()) return null
  const { taskId, attemptId, turn, text, reasoning, createdAt } = draft
  const id = `stream:${attemptId}`
  const content = { type: 'text' as const, text, ...(reasoning && { reasoning }) }
  const message: TaskMessage = {
    id,
    taskId,
    turn,
    seq: Number.MAX_SAFE_INTEGER,
    role: 'assistant',
    type: 'text',
    content,
    createdAt,
  }
  return { kind: 'text', id, message, content, role: 'assistant', streaming: true }
}

function collectItems(messages: readonly TaskMessage[]): ChatItem[] {
  const items: ChatItem[] = []
  const steps = new Map<string, ToolItem>()
  const stepOf = (message: TaskMessage, content: ToolCallContent | ToolResultContent) => {
    const known = steps.get(content.callId)
    if (known) return known
    const step: ToolItem = toolItem(message, content)
    steps.set(content.callId, step)
    items.push(step)
    return step
  }
  for (const message of messages) {
    const { id, content } = message
    if (content.type === 'text') {
      const item = textItem(message, content)
      if (item) items.push(item)
    } else if (content.type === 'tool_call') {
      const shown = normalizeActArguments(content.name, content.arguments)
      const step = stepOf(message, content)
      step.call = message
      step.callContent = { ...content, arguments: shown }
      step.name = content.name || step.name
    } else if (content.type === 'tool_result') {
      const step = stepOf(message, content)
      step.result = message
      step.resultContent = content
    } else {
      const isRetry = content.type === 'retry'
      const shown = isRetry ? { ...content, message: serviceBusyRetryText } : content
      items.push({ kind: 'system', id, message, content: shown })
    }
  }
  return items
}

/** The rows of a conversation: `messages` in order, then the reply being written. */
export function buildChatItems(
  messages: readonly TaskMessage[],
  draft?: StreamDraft | null,
): ChatItem[] {
  const items = collectItems(messages)
  const questions = new Map(collectQuestionCards(messages).map((card) => [card.callId, card]))
  for (const item of items) {
    const question =
      item.kind === 'tool' && item.callContent && questions.get(item.callContent.callId)
    if (question) item.question = question
  }
  const last = streamingItem(draft)
  return last ? [...items, last] : items
}

/** An assistant's text without words (thoughts, files) is part of its work. */
function isProcessStep(item: ChatItem, replay: boolean): boolean {
  if (item.kind === 'tool') return !item.question && !(replay && isUserAttentionTool(item.name))
  return item.kind === 'text' && item.role === 'assistant' && !item.content.text.trim()
}

/** `replay`: steps that ask the user stand alone, so that a replay can show them. */
export function groupChatItems(items: readonly ChatItem[], replay = false): ChatItemGroup[] {
  const groups: ChatItemGroup[] = []
  for (const item of items) {
    const last = groups.at(-1)
    if (!isProcessStep(item, replay)) groups.push({ kind: 'message', id: item.id, item })
    else if (last?.kind === 'process') last.items.push(item)
    else groups.push({ kind: 'process', id: item.id, items: [item] })
  }
  return groups
}

export function isItemOfMessage(item: ChatItem, messageId: string | null | undefined): boolean {
  if (!messageId) return false
  if (item.kind !== 'tool') return item.message.id === messageId
  return item.call?.id === messageId || item.result?.id === messageId
}

/** The number when it lies between both bounds. */
export function valueInRange(value: number, from: number | null, to: number | null): number | null {
  const isInside = from !== null && to !== null && value >= from && value <= to
  return isInside && Number.isFinite(value) ? value : null
}
