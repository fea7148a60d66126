import { taskTitle } from '@/web/features/tasks'
import type { ApplicationTask, TaskStatus } from '@/web/model/applications/task'

export interface TaskAnnouncement {
  kind: 'info' | 'success' | 'error'
  title: string
  description: string
  /** Caption of the way to the task. */
  action: string
}

/** Whoever has just started one has been told that it is on its way. */
const AT_ONCE = 10_000

/** What a user who is elsewhere should hear of a task's new status. */
export function announceTask(
  previous: TaskStatus | null,
  task: ApplicationTask,
): TaskAnnouncement | null {
  const { status, closedReason, error } = task
  const description = taskTitle(task)
  if (status === previous) return null
  if (previous === 'QUEUED' && status === 'RUNNING') {
    const waited = task.updatedAt.getTime() - task.createdAt.getTime()
    if (waited < AT_ONCE) return null
    return { kind: 'info', title: '排队任务已开始', description, action: '查看' }
  }
  if (status === 'SUCCEEDED') {
    return { kind: 'success', title: '投递成功', description, action: '查看详情' }
  }
  if (status !== 'CLOSED' || !closedReason || closedReason === 'user') return null
  return {
    kind: 'error',
    title: closedReason === 'browser_expired' ? '云端浏览器已过期，任务关闭' : '任务因错误关闭',
    description: error || description,
    action: '查看详情',
  }
}
