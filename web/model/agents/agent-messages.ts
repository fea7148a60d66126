import { z } from 'zod'
import { AttentionTodo } from '@/web/model/applications/attention'
import { SubmissionConfirmation } from '@/web/model/applications/task'
import { MessageRole } from '@/web/model/applications/task-message'
import {
  AttachmentFile,
  DesktopMessageContent,
  DesktopTaskKind,
} from '@/web/model/client/desktop-task'
import { JsonObject } from '@/web/model/field-types'
import { AgentCommand } from './agent-commands'
import { QuestionAnswer } from './question'

/** Where a run's model is, and the login that opens it: the only credential an agent gets. */
export const ModelRoute = z.looseObject({
  provider: z.string(),
  model: z.string(),
  baseURL: z.url({ protocol: /^https?$/ }),
  token: z.string().min(1),
})
export type ModelRoute = z.infer<typeof ModelRoute>

/** Begins one turn of a task. */
export const RunMessage = z.object({
  type: z.literal('run'),
  kind: DesktopTaskKind,
  taskId: z.string(),
  epoch: z.string(),
  ownerUid: z.number().int().nullable(),
  /** Empty when the user approved a confirmation card. */
  text: z.string(),
  title: z.string(),
  url: z.string(),
  profile: z.string(),
  profileId: z.number().int().nullable(),
  attachments: z.array(AttachmentFile),
  /** Earlier messages of a conversation; an application's agent starts from its page. */
  history: z.array(z.object({ role: z.enum(['user', 'assistant']), text: z.string() })),
  brief: z.boolean(),
  userMessage: z.boolean(),
  /** The card that the user has approved, of which nothing has come yet. */
  confirmation: z
    .object({
      id: z.string(),
      approved: z.boolean(),
      /** Its page is gone, and with it what was filled in. */
      isFormLost: z.boolean().optional(),
    })
    .nullable(),
  newAttachments: z.array(AttachmentFile),
  /** What its pages have said, and what stood in them at each press, while they were their user's. */
  missed: z
    .object({
      said: z.array(z.string()),
      forms: z.array(z.unknown()),
      /** Their user has typed or pressed something there. */
      isTouched: z.boolean().optional(),
    })
    .optional(),
  attention: AttentionTodo.nullable(),
  /** The application may have been sent: nobody has seen what came of the press. */
  isUnclear: z.boolean().optional(),
  confirmationState: SubmissionConfirmation.nullable(),
  serviceCompleted: z.boolean(),
  /** The page stands on the server: the user watches a picture of it and approves what is sent. */
  inCloud: z.boolean().optional(),
  /** The form as its agent has left it: only the agent's program reads what it had kept. */
  form: z.unknown().optional(),
  /** Changes when the task's pages are opened anew: what was seen in them before doesn't count any more. */
  formId: z.string().optional(),
  viewport: z.object({ width: z.number(), height: z.number() }).nullable(),
  model: ModelRoute,
  /** As the server sends them. */
  skills: z.unknown().optional(),
})
export type RunMessage = z.infer<typeof RunMessage>

/** From the main process to the agent worker. */
export const MessageToWorker = z.discriminatedUnion('type', [
  RunMessage,
  z.object({ type: z.literal('stop'), taskId: z.string() }),
  z.object({
    type: z.literal('splice'),
    id: z.string(),
    taskId: z.string(),
    epoch: z.string(),
    text: z.string(),
  }),
  z.object({
    type: z.literal('question-answer'),
    id: z.string(),
    taskId: z.string(),
    callId: z.string(),
    answers: z.array(QuestionAnswer),
  }),
  z.object({
    type: z.literal('browser-result'),
    id: z.string(),
    result: z.unknown().optional(),
    error: z.string().optional(),
  }),
])
export type MessageToWorker = z.infer<typeof MessageToWorker>

/** The `result` of the reply to a `splice`; a `question-answer` gets a `QuestionReplyResult`. */
export const SpliceResult = z.object({ accepted: z.boolean() })
export type SpliceResult = z.infer<typeof SpliceResult>

const ofRun = { taskId: z.string(), epoch: z.string() }

/** A finished item of the conversation; one with a known id replaces the earlier one. */
export const AgentChatMessage = z.object({
  id: z.string(),
  role: MessageRole,
  content: DesktopMessageContent,
  createdAt: z.string(),
})
export type AgentChatMessage = z.infer<typeof AgentChatMessage>

/** A piece of an answer that streams in, to be appended, or the end of the stream. */
export const AgentChatDelta = z.union([
  z.object({ done: z.literal(true) }),
  z.object({
    done: z.literal(false).optional(),
    attemptId: z.string(),
    text: z.string(),
    reasoning: z.string(),
    createdAt: z.string(),
  }),
])
export type AgentChatDelta = z.infer<typeof AgentChatDelta>

/** From the agent worker to the main process. */
export const MessageFromWorker = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ready'), model: z.string(), error: z.string().nullish() }),
  z.object({ type: z.literal('fatal'), message: z.string() }),
  z.object({
    type: z.literal('agent-telemetry'),
    id: z.string(),
    taskId: z.string(),
    ownerUid: z.number().int().nullable(),
    body: JsonObject,
    finish: z.boolean(),
  }),
  z.object({
    type: z.literal('browser-request'),
    id: z.string(),
    ...ofRun,
    command: AgentCommand,
  }),
  z.object({
    type: z.literal('reply'),
    id: z.string(),
    result: z.unknown().optional(),
    error: z.string().optional(),
  }),
  z.object({ type: z.literal('stopped'), taskId: z.string() }),
  z.object({ type: z.literal('chat-message'), ...ofRun, message: AgentChatMessage }),
  z.object({ type: z.literal('chat-delta'), ...ofRun, delta: AgentChatDelta }),
  z.object({ type: z.literal('trace'), ...ofRun, name: z.string() }),
  z.object({
    type: z.literal('result'),
    ...ofRun,
    text: z.string(),
    attention: AttentionTodo.nullish(),
    /** Only when the application went in. */
    submission: z.object({ submittedUrl: z.string(), note: z.string() }).nullish(),
    /** `completed`, or the word for what cut the turn short. */
    endReason: z.string(),
  }),
  z.object({
    type: z.literal('error'),
    ...ofRun,
    message: z.string(),
    /** Which fault of the program's it was, and where. */
    fault: z.string().optional(),
  }),
])
export type MessageFromWorker = z.infer<typeof MessageFromWorker>

/** One message of either direction. */
export type AgentWorkerMessage = MessageToWorker | MessageFromWorker
