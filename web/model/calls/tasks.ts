import { z } from 'zod'
import { QuestionReply, QuestionReplyResult } from '@/web/model/agents/question'
import { AttentionObservation } from '@/web/model/applications/attention-observation'
import { EmailCodeSubmission, SmsCodeSubmission } from '@/web/model/applications/code-prompts'
import { LinkRoute, LinkRouteRequest } from '@/web/model/applications/link-route'
import { ApplicationTask } from '@/web/model/applications/task'
import { MessageDelta, taskEventNames, TaskMessage } from '@/web/model/applications/task-message'
import {
  BatchCreateTasksRequest,
  BatchCreateTasksResult,
  CreateTaskRequest,
  SendTaskMessageRequest,
  SubmissionConfirmationAnswer,
  TaskDetailsEdit,
  TaskListPage,
  TaskListQuery,
} from '@/web/model/applications/task-requests'
import { VisualCaptchaCompletion } from '@/web/model/applications/visual-captcha'
import { DateTime, ifKnown } from '@/web/model/field-types'
import type { CallTable, PushTable } from './call'

/** Some writes wait for a browser or an agent. */
const patience = 60_000

/** Whether the user did something in the task's browser that the agent has not checked yet. */
const TaskCloseCheck = z.object({
  checkFirst: z.boolean(),
  /** `verification`; any other word means a login. */
  purpose: z.string().nullish(),
})

/** The task as the act has left it, where the server tells. */
const UpdatedTask = ifKnown(ApplicationTask)

/** A user's applications. */
export const taskCalls = {
  list: { method: 'GET', path: '/apply/tasks', query: TaskListQuery, result: TaskListPage },
  create: {
    method: 'POST',
    path: '/apply/tasks',
    body: CreateTaskRequest,
    result: ApplicationTask,
    patience,
  },
  createBatch: {
    method: 'POST',
    path: '/apply/tasks/batch',
    body: BatchCreateTasksRequest,
    result: BatchCreateTasksResult,
    patience,
  },
  read: { method: 'GET', path: '/apply/tasks/:id', result: ApplicationTask },
  messages: { method: 'GET', path: '/apply/tasks/:id/messages', result: z.array(TaskMessage) },
  edit: {
    method: 'PATCH',
    path: '/apply/tasks/:id/details',
    body: TaskDetailsEdit,
    result: UpdatedTask,
  },
  stop: { method: 'POST', path: '/apply/tasks/:id/stop' },
  closeCheck: {
    method: 'GET',
    path: '/apply/tasks/:id/close-check',
    result: TaskCloseCheck,
    patience: 5_000,
  },
  close: { method: 'POST', path: '/apply/tasks/:id/close', result: UpdatedTask },
  /** `at`: the time of the newest review change seen. */
  markReviewRead: {
    method: 'POST',
    path: '/apply/tasks/:id/review/read',
    body: z.object({ at: DateTime }),
  },
} satisfies CallTable

/** What the user says and does for a task under way. */
export const taskConversationCalls = {
  say: {
    method: 'POST',
    path: '/apply/tasks/:id/message',
    body: SendTaskMessageRequest,
    result: UpdatedTask,
    patience,
  },
  answerQuestion: {
    method: 'POST',
    path: '/apply/tasks/:id/user-question',
    body: QuestionReply,
    result: QuestionReplyResult,
    patience,
  },
  confirmSubmission: {
    method: 'POST',
    path: '/apply/tasks/:id/submission-confirmation',
    body: SubmissionConfirmationAnswer,
    result: UpdatedTask,
    patience,
  },
  submitSmsCode: {
    method: 'POST',
    path: '/apply/tasks/:id/sms-code',
    body: SmsCodeSubmission,
    result: UpdatedTask,
    patience,
  },
  submitEmailCode: {
    method: 'POST',
    path: '/apply/tasks/:id/email-code',
    body: EmailCodeSubmission,
    result: UpdatedTask,
    patience,
  },
  completeCaptcha: {
    method: 'POST',
    path: '/apply/tasks/:id/visual-captcha/complete',
    body: VisualCaptchaCompletion,
    result: UpdatedTask,
    patience,
  },
} satisfies CallTable

export const taskAttentionCalls = {
  /** Pages tell how their user attends to a waiting task. Nobody waits for the answer. */
  observe: {
    method: 'POST',
    path: '/apply/tasks/:id/attention-observations',
    body: AttentionObservation,
  },
} satisfies CallTable

export const linkRouteCalls = {
  /** Finds out by which way each pasted link is applied to. */
  resolve: {
    method: 'POST',
    path: '/apply/link-routes',
    body: LinkRouteRequest,
    result: z.object({ items: z.array(LinkRoute) }),
    patience: 30_000,
  },
} satisfies CallTable

const channel = 'apply:*'

export const taskPushes = {
  update: { channel, event: taskEventNames.update, payload: ApplicationTask },
  message: { channel, event: taskEventNames.message, payload: TaskMessage },
  messageDelta: { channel, event: taskEventNames.messageDelta, payload: MessageDelta },
  reviewRead: { channel, event: 'REVIEW_READ', payload: z.object({ taskId: z.string() }) },
  reviewUpdate: {
    channel,
    event: 'REVIEW_UPDATE',
    payload: z.object({ taskId: z.string(), message: z.string().nullish() }),
  },
} satisfies PushTable
