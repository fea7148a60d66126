import { isUserAttentionTool, toolLabel } from '@/web/features/tasks'
import { isSystemPrompt, stripSystemTimeSuffix } from '@/web/model/agents/message-texts'
import {
  askUserQuestionTool,
  formatQuestionAnswers,
  normalizeAskUserQuestions,
  type QuestionAnswer,
} from '@/web/model/agents/question'
import { questionOutcome } from '@/web/model/agents/question-cards'
import { isUserActionNotice } from '@/web/model/agents/user-acts'
import type { TaskMessage } from '@/web/model/applications/task-message'
import type { TextContent, ToolCallContent, ToolResultContent } from './chat-items'

/** Something that the user or the agent did, as a replay lists it. */
export interface ReviewTimelineEntry {
  id: string
  message: TaskMessage
  /** Epoch milliseconds. */
  timestamp: number
  actor: 'user' | 'agent'
  kind: 'message' | 'answer' | 'confirmation' | 'question'
  title: string
  detail: string
}
type EntryText = Pick<ReviewTimelineEntry, 'actor' | 'kind' | 'title' | 'detail'>
type Calls = ReadonlyMap<string, ToolCallContent>

const questionsOf = (call: ToolCallContent | undefined) =>
  call ? normalizeAskUserQuestions(call.arguments) : null

function answersText(answers: QuestionAnswer[], call: ToolCallContent | undefined): string {
  const questions = questionsOf(call)
  if (questions) return formatQuestionAnswers(questions, answers)
  return answers
    .map(({ id, selected, custom }) => {
      const answer = [...selected, custom].filter(Boolean).join('；')
      return `${id}\n${answer || '已跳过'}`
    })
    .join('\n\n')
}

function textEntry({ role, turn }: TaskMessage, content: TextContent, calls: Calls) {
  if (role !== 'user' && role !== 'assistant') return null
  const isUser = role === 'user'
  if (isUser && isSystemPrompt(turn, content.text)) return null
  const reply = content.questionReply
  const questions = reply && questionsOf(calls.get(reply.callId))
  const files = content.attachments?.map(({ name }) => `附件：${name}`) ?? []
  const text = isUser ? stripSystemTimeSuffix(content.text) : content.text
  const detail = questions
    ? formatQuestionAnswers(questions, reply.answers)
    : [text, ...files].filter(Boolean).join('\n')
  const actor = isUser ? 'user' : 'agent'
  if (reply) return { actor, kind: 'answer', title: '用户回答', detail } satisfies EntryText
  const title = isUser ? '用户消息' : '岚舟 AI 消息'
  return { actor, kind: 'message', title, detail } satisfies EntryText
}

const telling = ['message', 'description', 'reason', 'question', 'summary', 'action']

function questionDetail(call: ToolCallContent): string {
  const questions = questionsOf(call)
  if (questions) {
    return questions
      .map(({ question, detail, options }) => {
        const labels = options?.map(({ label }) => label).join(' / ')
        return [question, detail, labels].filter(Boolean).join('\n')
      })
      .join('\n\n')
  }
  const texts = telling.map((key) => call.arguments?.[key])
  const told = texts.filter((text) => typeof text === 'string').filter((text) => text.trim())
  return told.join('\n') || toolLabel(call.name)
}

function callEntry(call: ToolCallContent): EntryText | null {
  if (!isUserAttentionTool(call.name)) return null
  const title = call.name === askUserQuestionTool ? '提问' : '请求用户确认 / 操作'
  return { actor: 'agent', kind: 'question', title, detail: questionDetail(call) }
}

function resultEntry(result: ToolResultContent, calls: Calls): EntryText | null {
  const call = calls.get(result.callId)
  if ((result.name || call?.name) !== askUserQuestionTool) return null
  const { answers } = questionOutcome(result)
  if (!answers) return null
  const title = result.isByOthers ? '分享页回答' : '用户回答'
  return { actor: 'user', kind: 'answer', title, detail: answersText(answers, call) }
}

function entryText(message: TaskMessage, calls: Calls): EntryText | null {
  const { content } = message
  switch (content.type) {
    case 'text':
      return textEntry(message, content, calls)
    case 'tool_call':
      return callEntry(content)
    case 'tool_result':
      return resultEntry(content, calls)
    case 'status': {
      const { reason } = content
      if (reason === undefined || !isUserActionNotice(reason)) return null
      return { actor: 'user', kind: 'confirmation', title: '用户操作', detail: reason }
    }
    default:
      return null
  }
}

/** Who did what, by time. */
export function buildReviewTimeline(messages: readonly TaskMessage[]): ReviewTimelineEntry[] {
  const calls = new Map(
    messages.flatMap(({ content }) =>
      content.type === 'tool_call' ? [[content.callId, content] as const] : [],
    ),
  )
  return messages
    .flatMap((message) => {
      const timestamp = message.createdAt.getTime()
      const text = Number.isNaN(timestamp) ? null : entryText(message, calls)
      return text?.detail.trim() ? [{ id: message.id, message, timestamp, ...text }] : []
    })
    .toSorted((a, b) => a.timestamp - b.timestamp)
}
