import { expect, test } from 'vitest'
import { AttentionTodo } from '@/web/model/applications/attention'
import type { DesktopTask } from './desktop-task'
import { nativeBadgeCount, sectionRoute, taskBucket, taskTitle } from './navigation'
import { newTask } from './new-task'
import { emptyState } from './testing'
import { loseForm, settleWaiting } from './transitions'
import { waitingReasonOf } from './waiting'

const id = '0a5b0a3e-94d0-4a39-8f4c-111111111111'
const todo = (given: object) =>
  AttentionTodo.parse({
    id,
    kind: 'action',
    action: '处理',
    createdAt: '2026-12-31T00:00:00Z',
    ...given,
  })
const card = { id, summary: '', status: 'pending' } as const
const captcha = { kind: 'captcha', instructions: '请完成验证' } as const
const failed = { checkResult: 'not_logged_in', nextStep: '请重新登录' }
const verify = { checkResult: 'verification_required', nextStep: '请重新验证' }

test.each<[Partial<DesktopTask>, DesktopTask['status']]>([
  [{ form: { pages: [] }, todo: todo({ action: '点击下一步', asks: 'press' }) }, 'interrupted'],
  // Nothing is lost that was never filled in.
  [{ todo: todo({ action: '点击立即申请', asks: 'press' }) }, 'needs_user'],
  [{ form: { pages: [] }, todo: todo({ action: '登录', asks: 'login' }) }, 'needs_user'],
])('what is left to do once the page was opened anew: %#', (given, status) => {
  const task = Object.assign(newTask(emptyState()), { status: 'needs_user' }, given)
  loseForm(task)
  expect([task.status, task.todo === null]).toEqual([status, status === 'interrupted'])
})

test.each<[Partial<DesktopTask>, string | null, string | null]>([
  [{}, null, null],
  [
    { submissionConfirmation: card, pendingSubmission: captcha },
    'confirm_submission',
    '申请已填好，请核对后在对话里确认是否投递。',
  ],
  [{ pendingSubmission: captcha, todo: todo({ action: '登录' }) }, 'captcha', '请完成验证'],
  [{ todo: todo({ kind: 'verification' }) }, 'captcha', '处理'],
  [{ todo: todo({ action: '上传简历', ...verify }) }, 'captcha', '上传简历：请重新验证'],
  [{ todo: todo({ action: '上传简历', ...failed }) }, 'login', '上传简历：请重新登录'],
  [{ todo: todo({ action: '扫码' }) }, 'login', '扫码'],
  [{ todo: todo({ action: '上传简历' }) }, 'missing_info', '上传简历'],
  [{ todo: todo({}) }, 'manual_control', '处理'],
])('what an agent left to the user: %#', (given, reason, text) => {
  const task = Object.assign(newTask(emptyState()), given)
  expect(waitingReasonOf(task)).toBe(reason)
  expect(settleWaiting(task)).toBe(reason !== null)
  expect([task.waitingReason, task.attention]).toEqual([reason, text])
  expect(taskBucket(task)).toBe(reason ? 'attention' : 'queue')
})

const says = (text: string) => ({
  messages: [{ id: 'm', role: 'user', text, time: '' } as const],
})
test.each([
  [{ title: '改名', ...says('你好') }, '', '改名'],
  [says(` ${'字'.repeat(30)}`), '', '字'.repeat(24)],
  [says('  '), 'https://www.jobs.cn/a', 'jobs.cn'],
  [{}, 'http://127.0.0.1:4000/', '本地填写体验'],
  [{}, '', '新对话'],
  [{}, 'about:blank', '新对话'],
])('a task is called after what is known of it: %#', (given, address, title) => {
  expect(taskTitle(newTask(emptyState(), given), address)).toBe(title)
})

test('sections lead into the workbench', () => {
  const origin = 'vandu://workbench'
  expect(sectionRoute('assistant', origin)).toBeNull()
  expect(sectionRoute('profiles', origin, 'resumes')).toBe(`${origin}/dashboard/profile/resumes`)
  expect(sectionRoute('profiles', origin, 'toString')).toBe(`${origin}/dashboard/profile`)
  expect(() => sectionRoute('toString', origin)).toThrow('页面不存在')
})

test.each([
  [null, 2, 2],
  [5, 2, 5],
  [-1, 0, 0],
  [1.5, 0, 0],
])('the badge for %s and %s is %s', (workbench, local, count) => {
  expect(nativeBadgeCount(workbench, local)).toBe(count)
})
