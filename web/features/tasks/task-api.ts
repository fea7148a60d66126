import { z } from 'zod'
import { apiClient, type ApiOptions } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import type { EmailCodeSubmission, SmsCodeSubmission } from '@/web/model/code-prompts'
import { type QuestionReply, QuestionReplyResult } from '@/web/model/question'
import { ReplayEventsPage, TaskReplay } from '@/web/model/replay'
import { ApplicationTask } from '@/web/model/task'
import { TaskMessage } from '@/web/model/task-message'
import {
  type BatchCreateTasksRequest,
  BatchCreateTasksResult,
  type CreateTaskRequest,
  type TaskDetailsEdit,
  TaskListPage,
  type TaskListQuery,
} from '@/web/model/task-requests'
import type { VisualCaptchaCompletion } from '@/web/model/visual-captcha'
import {
  closeDesktopApplication,
  getLocalApplicationState,
  isInDesktopShell,
  syncDesktopTitle,
} from './desktop-tasks'

/** Writes wait for a browser or an agent. */
const WRITE = { timeout: 60_000 }
const SILENT_WRITE = { ...WRITE, silent: true }
const task = { result: ApplicationTask }

type ReadOptions = Pick<ApiOptions, 'signal' | 'silent' | 'timeout' | 'expectedToken'>

export const createApplyTask = async (body: CreateTaskRequest) =>
  apiClient.post('/apply/tasks', body, { ...WRITE, ...task })

export const createApplyTaskBatch = async (body: BatchCreateTasksRequest) =>
  apiClient.post('/apply/tasks/batch', body, { ...WRITE, result: BatchCreateTasksResult })

/** Up to 20 pasted links; `result` is the schema of the route found for each. */
export const resolveLinkRoutes = async <Route extends z.ZodType>(
  items: { url: string; taskId?: string }[],
  route: Route,
) =>
  apiClient.post(
    '/apply/link-routes',
    { items },
    { timeout: 30_000, silent: true, result: z.object({ items: z.array(route) }) },
  )

export const getApplyTask = async (id: string, options: ReadOptions = {}) =>
  apiClient.get(apiPath`/apply/tasks/${id}`, {}, { ...options, ...task })

export const listApplyTasks = async (query: Partial<TaskListQuery> = {}) =>
  apiClient.get('/apply/tasks', query, { result: TaskListPage })

export async function updateApplyTaskDetails(id: string, body: TaskDetailsEdit) {
  const reply = await apiClient.patch(apiPath`/apply/tasks/${id}/details`, body, task)
  await syncDesktopTitle(id, reply.result)
  return reply
}

export const listTaskMessages = async (id: string, options: ReadOptions = {}) =>
  apiClient.get(
    apiPath`/apply/tasks/${id}/messages`,
    {},
    { ...options, result: z.array(TaskMessage) },
  )

export const getTaskReplay = async (id: string, includeRecordingEvents = false) =>
  apiClient.get(
    apiPath`/apply/tasks/${id}/replay`,
    { includeRecordingEvents },
    { timeout: 120_000, result: TaskReplay },
  )

export const getTaskReplayChunks = async (id: string, cursor: number) =>
  apiClient.get(apiPath`/apply/tasks/${id}/replay/chunks`, { cursor }, { result: ReplayEventsPage })

/** `at`: the time of the newest review change seen. */
export const markTaskReviewRead = async (id: string, at: string) =>
  apiClient.post(apiPath`/apply/tasks/${id}/review/read`, { at })

export const sendTaskMessage = async (
  id: string,
  message: string,
  attachmentIds: number[] = [],
  clientMessageId: string = crypto.randomUUID(),
) =>
  apiClient.post(
    apiPath`/apply/tasks/${id}/message`,
    { message, attachmentIds, clientMessageId },
    { ...WRITE, ...task },
  )

export const answerSubmissionConfirmation = async (
  id: string,
  confirmationId: string,
  approved: boolean,
) =>
  apiClient.post(
    apiPath`/apply/tasks/${id}/submission-confirmation`,
    { confirmationId, approved },
    WRITE,
  )

export const completeVisualCaptcha = async (id: string, body: VisualCaptchaCompletion) =>
  apiClient.post(apiPath`/apply/tasks/${id}/visual-captcha/complete`, body, SILENT_WRITE)

export const submitSmsCode = async (id: string, body: SmsCodeSubmission) =>
  apiClient.post(apiPath`/apply/tasks/${id}/sms-code`, body, SILENT_WRITE)

export const submitEmailCode = async (id: string, body: EmailCodeSubmission) =>
  apiClient.post(apiPath`/apply/tasks/${id}/email-code`, body, SILENT_WRITE)

export const answerUserQuestion = async (id: string, body: QuestionReply) =>
  apiClient.post(apiPath`/apply/tasks/${id}/user-question`, body, {
    ...WRITE,
    result: QuestionReplyResult,
  })

export const stopApplyTask = async (id: string) => apiClient.post(apiPath`/apply/tasks/${id}/stop`)

const CloseCheck = z.object({ checkFirst: z.boolean(), purpose: z.string().nullish() })

/** Whether the user did something in the task's browser that the agent has not checked yet. */
export const getTaskCloseCheck = async (id: string) =>
  apiClient.get(
    apiPath`/apply/tasks/${id}/close-check`,
    {},
    { timeout: 5_000, silent: true, result: CloseCheck },
  )

export async function closeApplyTask(id: string) {
  const runsHere = isInDesktopShell() && (await getLocalApplicationState(id)) !== null
  if (!runsHere) return apiClient.post(apiPath`/apply/tasks/${id}/close`, undefined, task)
  await closeDesktopApplication(id)
  const reply = await getApplyTask(id)
  if (reply.result.status !== 'CLOSED') throw new Error('任务关闭尚未完成，请重试')
  return reply
}

/** Closes a task that a desktop client runs, from anywhere. */
export const closeDesktopAgentApplication = async (id: string) =>
  apiClient.post(apiPath`/desktop-agent/applications/${id}/close`, undefined, task)

export const startTaskRemoteDesktop = async (id: string) =>
  apiClient.post(apiPath`/apply/tasks/${id}/browser/desktop`, {}, WRITE)
