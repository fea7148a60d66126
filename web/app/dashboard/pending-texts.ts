import { taskTitle } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'

/** `isRelay`: the task on the page has just been given back to its agent. */
export function pendingTitle(tasks: number, emails: number, isRelay: boolean): string {
  if (tasks === 0) return `${emails} 封邮件投递需要你处理`
  if (isRelay) {
    const more = emails > 0 ? `，另有 ${emails} 封邮件投递` : ''
    return `当前任务已交还助手，还有 ${tasks} 个会话需要你处理${more}`
  }
  return emails > 0
    ? `${tasks} 个会话、${emails} 封邮件投递需要你处理`
    : `${tasks} 个会话需要你处理`
}

/** The first of the waiting tasks, and what it waits for. */
export function pendingTaskLine(task: ApplicationTask): string {
  const { attention, submissionConfirmation, pendingSubmission } = task
  const { status, operation } = submissionConfirmation ?? {}
  const asked = operation === 'received' ? '核对官网是否已收到申请' : '确认提交'
  const confirm = status === 'pending' ? asked : ''
  const step =
    attention?.action || confirm || pendingSubmission?.instructions || '回复助手，继续投递'
  return `${taskTitle(task)} · ${step}`
}
