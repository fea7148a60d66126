import { todoSiteHost } from '@/web/model/applications/attention'
import { emailCodeExpiresAt, smsCodePhase } from '@/web/model/applications/code-prompts'
import type { ApplicationTask } from '@/web/model/applications/task'
import {
  classifyWaitingKind,
  manualAttentionKind,
  type ManualAttentionKind,
} from '@/web/model/applications/waiting-hint'
import { type TaskAttentionKind, urgencyOf } from './attention-kinds'

type Task = ApplicationTask | null | undefined

const todoOf = (task: Task) => (task?.status === 'IDLE' ? task.attention : null)

export function smsCodeAttention(task: Task) {
  const todo = todoOf(task)
  return todo?.smsCode?.arm === 'dialog' ? { ...todo.smsCode, attentionId: todo.id } : null
}
export type SmsCodeRequest = NonNullable<ReturnType<typeof smsCodeAttention>>

export function emailCodeAttention(task: Task) {
  const todo = todoOf(task)
  return todo?.emailCode ? { ...todo.emailCode, attentionId: todo.id } : null
}
export type EmailCodeRequest = NonNullable<ReturnType<typeof emailCodeAttention>>

/** A confirmation, approved or not, has the page to itself: no captcha beside it. */
export function visualCaptchaAttention(task: Task) {
  const todo = todoOf(task)
  if (!todo?.visualCaptcha || todo.kind !== 'verification') return null
  if (task?.pendingSubmission || task?.submissionConfirmation) return null
  return { ...todo.visualCaptcha, attentionId: todo.id }
}
export type VisualCaptchaRequest = NonNullable<ReturnType<typeof visualCaptchaAttention>>

export function dialogCaptchaAttention(task: Task): VisualCaptchaRequest | null {
  const request = visualCaptchaAttention(task)
  return request?.arm === 'dialog' ? request : null
}

export function captchaTelemetryContext(task: Task) {
  const request = visualCaptchaAttention(task)
  if (!task || !request) return null
  const { attentionId, arm, type } = request
  return { taskId: task.id, attentionId, arm, type, ...todoSiteHost(task) }
}

/** A login or verification that the user does in the task's cloud browser. */
export function humanActionAttention(task: Task): ManualAttentionKind | null {
  const todo = todoOf(task)
  if (!task || !todo || task.pendingSubmission || task.browserProvider === 'desktop') return null
  return todo.smsCode || todo.visualCaptcha ? null : manualAttentionKind(todo)
}

export function taskAttentionKind(task: Task, now: number): TaskAttentionKind | null {
  if (task?.status !== 'IDLE') return null
  const sms = smsCodeAttention(task)
  if (sms && smsCodePhase(sms, now).phase === 'input') return 'sms'
  const email = emailCodeAttention(task)
  if (email && now < emailCodeExpiresAt(email)) return 'email'
  if (dialogCaptchaAttention(task)) return 'visual'
  if (!task.pendingSubmission && task.submissionConfirmation?.status === 'pending') return 'confirm'
  const waiting = classifyWaitingKind(task)
  if (waiting === 'chat') return 'question'
  return waiting === 'interrupted' ? 'interrupted' : 'manual'
}

/** Epoch milliseconds; an unreadable time counts as the oldest. */
export function attentionTime(task: ApplicationTask): number {
  return new Date(task.attention?.createdAt ?? task.updatedAt).getTime() || 0
}

export interface AttentionTask {
  task: ApplicationTask
  kind: TaskAttentionKind
}

/** The tasks that need their user, in the order in which they are offered. */
export function sortAttentionTasks(
  tasks: readonly ApplicationTask[],
  now: number,
): AttentionTask[] {
  return tasks
    .flatMap((task) => {
      const kind = taskAttentionKind(task, now)
      return kind ? [{ task, kind }] : []
    })
    .toSorted(
      (a, b) =>
        urgencyOf(a.kind) - urgencyOf(b.kind) || attentionTime(a.task) - attentionTime(b.task),
    )
}

export function attentionKey(task: ApplicationTask): string | null {
  if (task.attention) return task.attention.id
  const confirmation = task.submissionConfirmation
  return confirmation?.status === 'pending' ? confirmation.id : null
}

/** Under this key a to-do is offered once. */
export function taskDeckItemKey(task: ApplicationTask, kind: TaskAttentionKind): string {
  const confirmationId = kind === 'confirm' ? task.submissionConfirmation?.id : undefined
  return [task.id, kind, confirmationId ?? attentionKey(task) ?? 'unidentified'].join(':')
}
