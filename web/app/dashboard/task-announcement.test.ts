import { expect, it } from 'vitest'
import type { ApplicationTaskInput, TaskStatus } from '@/web/model/applications/task'
import { applicationTask } from '@/web/model/testing'
import { announceTask } from './task-announcement'

it.each<[TaskStatus | null, Partial<ApplicationTaskInput>, string | undefined]>([
  ['QUEUED', { status: 'RUNNING', createdAt: '2026-01-01T00:00:00Z' }, '排队任务已开始'],
  // It has not waited.
  ['QUEUED', { status: 'RUNNING' }, undefined],
  ['IDLE', { status: 'RUNNING' }, undefined],
  ['RUNNING', { status: 'IDLE' }, undefined],
  [null, { status: 'SUCCEEDED' }, '投递成功'],
  ['SUCCEEDED', { status: 'SUCCEEDED' }, undefined],
  ['RUNNING', { status: 'CLOSED', closedReason: 'user' }, undefined],
  ['RUNNING', { status: 'CLOSED', closedReason: 'error' }, '任务因错误关闭'],
  ['IDLE', { status: 'CLOSED', closedReason: 'browser_expired' }, '云端浏览器已过期，任务关闭'],
])('from %s to %o tells %s', (previous, more, title) => {
  expect(announceTask(previous, applicationTask(more))?.title).toBe(title)
})
