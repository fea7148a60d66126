import { expect, test } from 'vitest'
import type { AttentionTodo } from './attention'
import {
  acceptsSmsCodeInChat,
  attentionActionKind,
  buildWaitingHint,
  classifyWaitingKind,
  manualAttentionKind,
} from './waiting-hint'

const todo = (action: string, fields: Partial<AttentionTodo> = {}): AttentionTodo => ({
  id: 'a2f8a1e0-0000-4000-8000-000000000000',
  kind: 'action',
  action,
  createdAt: '2026-12-31T08:00:00.000Z',
  ...fields,
})

test.each([
  ['请登录账号', 'manual', 'login'],
  ['已登录', 'chat', null],
  ['确认登录状态', 'chat', null],
  ['无需登录', 'chat', null],
  ['登录完成', 'chat', null],
  ['登录完成后继续', 'manual', 'login'],
  ['登录完成了', 'chat', null],
  ['请你手动选择', 'manual', null],
  ['点击下一步', 'manual', null],
  ['勾选承诺再点击下一步', 'manual', null],
  ['需要您先在网页上填写学历', 'manual', null],
  ['完成滑块', 'manual', 'verification'],
  ['补充期望薪资', 'chat', null],
])('「%s」 is %s of kind %s', (action, kind, manual) => {
  expect(attentionActionKind(todo(action))).toBe(kind)
  expect(manualAttentionKind(todo(action))).toBe(manual)
})

test('what its agent has said to ask for decides before the words', () => {
  const licence = todo('填写注册会计师证号', { asks: 'missing_info' })
  expect([attentionActionKind(licence), manualAttentionKind(licence)]).toEqual(['chat', null])
  const entry = todo('进入个人中心', { asks: 'login' })
  expect([attentionActionKind(entry), manualAttentionKind(entry)]).toEqual(['manual', 'login'])
  const press = todo('点击验证并进入下一步', { kind: 'blocked', asks: 'press' })
  expect([attentionActionKind(press), manualAttentionKind(press)]).toEqual(['manual', null])
})

test('what only the user can do on the page is no question', () => {
  expect(attentionActionKind(todo('阅读并同意隐私声明', { kind: 'blocked' }))).toBe('manual')
})

test('a site check and a failed re-check decide before the words', () => {
  expect(manualAttentionKind(todo('处理一下', { kind: 'verification' }))).toBe('verification')
  const failed = todo('处理一下', { checkResult: 'session_lost', nextStep: '重新登录' })
  expect(manualAttentionKind(failed)).toBe('login')
  expect(buildWaitingHint('manual', failed)).toMatchObject({
    title: '处理一下',
    action: '已完成登录，检查并继续',
    checkFailure: '登录状态失效',
    nextStep: '重新登录',
  })
})

test('an SMS code may be sent in the chat only where the site asks for one', () => {
  expect(acceptsSmsCodeInChat(todo('输入短信验证码'))).toBe(true)
  expect(acceptsSmsCodeInChat(todo('扫码或短信登录'))).toBe(false)
  const hint = buildWaitingHint('manual', todo('输入短信验证码'), null, { chatCode: true })
  expect(hint.placeholder).toBe('收到的短信验证码直接发在这里，助手会帮你填进网页并登录…')
  expect(hint.action).toBe('已完成验证，检查并继续')
})

const idle = { status: 'IDLE', attention: null, pendingSubmission: null } as const
const pendingSubmission = { kind: 'captcha', instructions: '请拖动滑块' } as const

test.each([
  [{ ...idle, status: 'RUNNING' } as const, true, null],
  [{ ...idle, pendingSubmission }, true, 'manual'],
  [idle, true, 'stopped'],
  [idle, false, 'chat'],
  [{ ...idle, attention: todo('请登录') }, true, 'manual'],
  [{ ...idle, attention: todo('继续未完成的填写') }, true, 'interrupted'],
])('a waiting task is classified: %#', (task, stopped, kind) => {
  expect(classifyWaitingKind(task, stopped)).toBe(kind)
})
