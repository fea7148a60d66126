import { expect, it, vi } from 'vitest'
import { toast } from '@/web/ui/toast'
import { batchSummary } from './task-creation'
import { announceQueuedTasks, closedReasonText, taskDisplayStyle, taskTitle } from './task-status'

it.each([
  [{ closedReason: 'user' as const, error: '网络断开' }, '你关闭了任务'],
  [{ closedReason: 'error' as const, error: '网络断开' }, '发生了不可恢复的错误：网络断开'],
  [{ closedReason: null, error: '网络断开' }, '网络断开'],
  [{}, '任务已关闭'],
])('says why a task was closed: %o', (task, text) => {
  expect(closedReasonText(task)).toBe(text)
})

it.each([
  [{ jobPosition: '前端' }, '前端'],
  [{ company: '青禾', jobPosition: '前端' }, '青禾 - 前端'],
  [{ url: 'https://a.example:81/x' }, 'a.example:81'],
  [{ url: 'no address' }, 'no address'],
  [{}, '新投递'],
])('names a task: %o', (task, title) => {
  expect(taskTitle(task)).toBe(title)
})

it('tells a last step by hand from a question, while the task waits', () => {
  const pendingSubmission = { kind: 'captcha' as const, instructions: '完成验证' }
  expect(taskDisplayStyle({ status: 'IDLE', pendingSubmission }).label).toBe('待你完成投递')
  expect(taskDisplayStyle({ status: 'RUNNING', pendingSubmission }).label).toBe('执行中')
})

it('tells once why tasks are queued, unless the limit is the user’s own', () => {
  const info = vi.spyOn(toast, 'info')
  const queued = (queueReason: 'busy' | 'earlier' | 'capacity') =>
    ({ status: 'QUEUED', queueReason }) as const
  announceQueuedTasks([{ status: 'RUNNING' }])
  announceQueuedTasks([queued('busy'), queued('capacity')])
  expect(info).not.toHaveBeenCalled()
  announceQueuedTasks([queued('earlier'), queued('busy')])
  expect(info).toHaveBeenCalledTimes(1)
  expect(info.mock.calls[0]![1]?.description).toContain('当前使用人数较多')
})

it('sums up a batch', () => {
  const running = { status: 'RUNNING' } as Parameters<typeof batchSummary>[0]['tasks'][number]
  const blocked = [{ url: 'https://a.example', reason: '需要内推码' }]
  const rejected = [{ reason: '重复' }, { reason: '重复' }]
  expect(batchSummary({ tasks: [running], rejected, blocked }).text).toBe(
    '已启动 1 个，已排队 0 个，2 个未启动，1 个网站不支持：重复',
  )
  expect(batchSummary({ tasks: [], blocked })).toEqual({
    kind: 'error',
    text: '所有网站均不支持自动网申：\nhttps://a.example: 需要内推码',
  })
})
