import { z } from 'zod'
import { QuestionAnswers, QuestionReply } from '@/web/model/agents/question'
import { asItCame, DateTime, HttpUrlText, JsonObject, PositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'
import { TaskStatus } from './task'

export const MessageRole = withOther(z.enum(['user', 'assistant', 'tool', 'system']), 'assistant')
export type MessageRole = z.infer<typeof MessageRole>

export const MessageContentType = withOther(
  z.enum(['text', 'tool_call', 'tool_result', 'status', 'retry']),
  'text',
)
export type MessageContentType = z.infer<typeof MessageContentType>

/** How far a user's text has come on its way to the agent. */
export const DeliveryState = z.enum(['sending', 'queued', 'consumed', 'failed', 'unconfirmed'])
export type DeliveryState = z.infer<typeof DeliveryState>

export const MessageAttachment = z.object({
  id: PositiveInt,
  name: z.string(),
  url: HttpUrlText,
  mimeType: z.string(),
})
export type MessageAttachment = z.infer<typeof MessageAttachment>

const TextContent = z.object({
  type: z.literal('text'),
  text: z.string(),
  /** Set when the text answers a question card. */
  questionReply: QuestionReply.optional(),
  /** That was read out of words written beside the card, which may have meant something else. */
  isSpoken: z.boolean().optional(),
  reasoning: z.string().optional(),
  delivery: DeliveryState.optional(),
  attachments: z.array(MessageAttachment).optional(),
})

const ToolCallContent = z.object({
  type: z.literal('tool_call'),
  callId: z.string(),
  name: z.string(),
  arguments: JsonObject.optional(),
})

const ToolResultContent = z.object({
  type: z.literal('tool_result'),
  callId: z.string(),
  name: z.string(),
  isError: z.boolean(),
  interruptedBy: z.enum(['user_stop', 'user_close']).optional(),
  text: z.string().optional(),
  truncated: z.boolean().optional(),
  image: z.object({ width: z.number(), height: z.number() }).optional(),
  questionAnswers: QuestionAnswers.optional(),
  /** Others have given the answers, in the user's place. */
  isByOthers: z.boolean().optional(),
})

const StatusContent = z.object({
  type: z.literal('status'),
  status: asItCame(TaskStatus),
  reason: z.string().optional(),
  detail: z.string().optional(),
})

const RetryContent = z.object({
  type: z.literal('retry'),
  retry: z.number().int(),
  maxRetries: z.number().int(),
  delayMs: z.number().int(),
  code: z.string(),
  message: z.string().optional(),
})

export const TaskMessageContent = z.discriminatedUnion('type', [
  TextContent,
  ToolCallContent,
  ToolResultContent,
  StatusContent,
  RetryContent,
])
export type TaskMessageContent = z.infer<typeof TaskMessageContent>

export const TaskMessage = z.object({
  id: z.string(),
  taskId: z.string(),
  /** The agent run it belongs to, and its place there. */
  turn: z.number().int(),
  seq: z.number().int(),
  role: MessageRole,
  type: MessageContentType,
  content: TaskMessageContent,
  createdAt: DateTime,
})
export type TaskMessage = z.infer<typeof TaskMessage>
/** As it travels: times are texts. */
export type TaskMessageInput = z.input<typeof TaskMessage>

/** A piece of an answer while it streams in; `text` and `reasoning` are to be appended. */
export const MessageDelta = z.object({
  taskId: z.string(),
  attemptId: z.string(),
  turn: z.number().int(),
  step: z.number().int(),
  text: z.string(),
  reasoning: z.string(),
  done: z.boolean(),
  createdAt: DateTime,
})
export type MessageDelta = z.infer<typeof MessageDelta>

/** Events on the channels "apply:*"; they carry ApplicationTask, TaskMessage and MessageDelta. */
export const taskEventNames = {
  update: 'task.update',
  message: 'task.message',
  messageDelta: 'task.message.delta',
} as const
