import { apiClient } from '@/web/core/api/api-client'
import { apiOf, type CallOptions } from '@/web/core/api/calls'
import type { QuestionReply } from '@/web/model/agents/question'
import type { EmailCodeSubmission, SmsCodeSubmission } from '@/web/model/applications/code-prompts'
import type { LinkRouteRequest } from '@/web/model/applications/link-route'
import type { ApplicationTask } from '@/web/model/applications/task'
import type {
  BatchCreateTasksRequest,
  CreateTaskRequest,
  TaskDetailsEdit,
  TaskListQuery,
} from '@/web/model/applications/task-requests'
import type { VisualCaptchaCompletion } from '@/web/model/applications/visual-captcha'
import { callPath } from '@/web/model/calls/call-path'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { linkRouteCalls, taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import {
  closeDesktopApplication,
  getLocalApplicationState,
  isInDesktopShell,
  syncDesktopTitle,
} from './desktop-tasks'

const tasks = apiOf(taskCalls)
const conversations = apiOf(taskConversationCalls)
const silent = { silent: true }

export const createApplyTask = (body: CreateTaskRequest) => tasks.create({ body })

export const createApplyTaskBatch = (body: BatchCreateTasksRequest) => tasks.createBatch({ body })

/** Up to 20 pasted links at a time. */
export const resolveLinkRoutes = async (items: LinkRouteRequest['items']) =>
  (await apiOf(linkRouteCalls).resolve({ body: { items } }, silent)).items

export const getApplyTask = (id: string, options?: CallOptions) => tasks.read({ id }, options)

export const listApplyTasks = (query: Partial<TaskListQuery> = {}, options?: CallOptions) =>
  tasks.list({ query }, options)

/** The task after an act. Not every server answers an act with it. */
const afterAct = async (id: string, reply: Promise<ApplicationTask | null | undefined>) =>
  (await reply) ?? getApplyTask(id)

export async function updateApplyTaskDetails(id: string, body: TaskDetailsEdit) {
  const task = await afterAct(id, tasks.edit({ id, body }))
  await syncDesktopTitle(id, task)
  return task
}

export const listTaskMessages = (id: string, options?: CallOptions) =>
  tasks.messages({ id }, options)

/** `at`: the time of the newest review change seen. */
export const markTaskReviewRead = (id: string, at: string) =>
  tasks.markReviewRead({ id, body: { at } })

export const sendTaskMessage = (
  id: string,
  message: string,
  attachmentIds: number[] = [],
  clientMessageId: string = crypto.randomUUID(),
) => afterAct(id, conversations.say({ id, body: { message, attachmentIds, clientMessageId } }))

export const answerSubmissionConfirmation = (
  id: string,
  confirmationId: string,
  approved: boolean,
) => conversations.confirmSubmission({ id, body: { confirmationId, approved } })

export const completeVisualCaptcha = (id: string, body: VisualCaptchaCompletion) =>
  conversations.completeCaptcha({ id, body }, silent)

export const submitSmsCode = (id: string, body: SmsCodeSubmission) =>
  conversations.submitSmsCode({ id, body }, silent)

export const submitEmailCode = (id: string, body: EmailCodeSubmission) =>
  conversations.submitEmailCode({ id, body }, silent)

/** `message`: what the server says of answers that it no longer takes. */
export async function answerUserQuestion(id: string, body: QuestionReply) {
  const { answerQuestion } = taskConversationCalls
  const { result, message } = await apiClient.post(callPath(answerQuestion, { id }), body, {
    result: answerQuestion.result,
    timeout: answerQuestion.patience,
  })
  return { ...result, message }
}

export const stopApplyTask = (id: string) => tasks.stop({ id })

/** Whether the user did something in the task's browser that the agent has not checked yet. */
export const getTaskCloseCheck = (id: string) => tasks.closeCheck({ id }, silent)

export async function closeApplyTask(id: string): Promise<ApplicationTask> {
  const runsHere = isInDesktopShell() && (await getLocalApplicationState(id)) !== null
  if (!runsHere) return afterAct(id, tasks.close({ id }))
  await closeDesktopApplication(id)
  const task = await getApplyTask(id)
  if (task.status !== 'CLOSED') throw new Error('任务关闭尚未完成，请重试')
  return task
}

/** Closes a task that a desktop client runs, from anywhere. */
export async function closeDesktopAgentApplication(id: string): Promise<ApplicationTask> {
  const { desktopApplicationCalls } = await import('@/web/model/calls/desktop-applications')
  return apiOf(desktopApplicationCalls).close({ id })
}

export const startTaskDesktop = (id: string) =>
  apiOf(taskBrowserCalls).startDesktop({ id, body: {} })
