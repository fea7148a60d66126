import { expect, it } from 'vitest'
import { ApplicationTask, type ApplicationTaskInput, type TaskStatus } from '@/web/model/task'
import { announceTask } from './task-announcement'

const AT = '2026-01-01T00:00:00Z'

it.each<[TaskStatus | null, Partial<ApplicationTaskInput>, string | undefined]>([
  ['QUEUED', { status: 'RUNNING' }, '排队任务已开始'],
  ['IDLE', { status: 'RUNNING' }, undefined],
  ['RUNNING', { status: 'IDLE' }, undefined],
  [null, { status: 'SUCCEEDED' }, '投递成功'],
  ['SUCCEEDED', { status: 'SUCCEEDED' }, undefined],
  ['RUNNING', { status: 'CLOSED', closedReason: 'user' }, undefined],
  ['RUNNING', { status: 'CLOSED', closedReason: 'error' }, '任务因错误关闭'],
  ['IDLE', { status: 'CLOSED', closedReason: 'browser_expired' }, '云端浏览器已过期，任务关闭'],
])('from %s to %o tells %s', (previous, more, title) => {
  const known = { id: 'a', uid: 7, status: 'RUNNING', pendingSubmission: null, attention: null }
  const task = ApplicationTask.parse({ ...known, createdAt: AT, updatedAt: AT, ...more })
  expect(announceTask(previous, task)?.title).toBe(title)
})
