import { expect, test, vi } from 'vitest'
import { addMessage, type DesktopTask, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createGoOn, type GoOnParts } from './go-on'
import { cardsOf } from './keep-answers'

const card = { id: '1', summary: '', status: 'pending' } as const
const pendingSubmission = { kind: 'manual_submit', instructions: '请点击「提交申请」。' } as const
const todo = (action: string) => ({ id: '1', kind: 'action', action, createdAt: '' }) as const

function taskOf(fields: Partial<DesktopTask>) {
  const state = emptyState(7)
  const task = newTask(state, { kind: 'application' })
  Object.assign(task, { serverTask: true }, fields)
  const report = vi.fn<GoOnParts['copies']['tell']>(async () => {})
  const userWasHere = vi.fn<GoOnParts['logins']['userWasHere']>()
  const parts = { state, copies: { tell: report }, drainQueue: () => {}, logins: { userWasHere } }
  return {
    task,
    report,
    userWasHere,
    goOn: createGoOn(parts),
  }
}
const textsOf = ({ pending }: DesktopTask) => pending.map(({ text }) => text)

test.each<[boolean, boolean, Partial<DesktopTask>]>([
  [true, true, { status: 'idle' }],
  [true, true, { status: 'needs_user' }],
  // Its user has opened the page and applied by themselves.
  [true, false, { status: 'idle', serverTask: false }],
  [false, true, { status: 'needs_user', submissionConfirmation: card }],
  [false, true, { status: 'needs_user', pendingSubmission }],
  [false, false, { status: 'stopped' }],
  [false, false, { status: 'running', epoch: 'e' }],
])('an agent goes on after a press: %s, after a sending: %s, at %o', (goesOn, looks, fields) => {
  const pressed = taskOf(fields)
  pressed.goOn.afterPress(pressed.task.id, '下一步', true)
  expect(textsOf(pressed.task)).toEqual(goesOn ? ['我已点击网页上的「下一步」，请继续。'] : [])
  const sent = taskOf(fields)
  sent.goOn.afterSending(sent.task.id)
  expect(textsOf(sent.task)).toEqual(looks ? ['我已在网页上提交，请检查投递结果。'] : [])
})

test('what was sent while the server was out of reach is looked at once that answers', () => {
  const { task, goOn } = taskOf({ status: 'needs_user', pendingSubmission })
  goOn.afterSending(task.id)
  const news = { route: '/state', method: 'POST' }
  Object.assign(task, { status: 'error', pending: [], untold: [news] })
  goOn.lookAgain()
  expect(task.pending).toEqual([])
  task.untold = []
  goOn.lookAgain()
  expect(textsOf(task)).toEqual(['我已在网页上提交，请检查投递结果。'])
  // What fails for other reasons is left to the user.
  Object.assign(task, { status: 'error', pending: [] })
  goOn.lookAgain()
  expect(task.pending).toEqual([])
})

test('a press that is done is asked for no more', () => {
  const { task, report, goOn } = taskOf({ status: 'needs_user', todo: todo('点击下一步') })
  goOn.afterPress(task.id, '下 一 步', true)
  expect(task.todo).toBeNull()
  expect(report).toHaveBeenCalledWith(task, { attention: null })
  const other = taskOf({ status: 'needs_user', todo: todo('上传简历') })
  other.goOn.afterPress(other.task.id, '下一步', true)
  expect(other.task.todo).not.toBeNull()
})

test('who fills in on the page what they were asked for, and leads on there, needs no card for it', () => {
  const { task, goOn } = taskOf({ status: 'needs_user', waitingReason: 'missing_info' })
  const questions = [{ id: '1', question: '「到岗时间」应该怎么填？' }]
  const asked = { type: 'tool_call', callId: '1', name: 'ask_user_question' } as const
  addMessage(task, 'assistant', '', { content: { ...asked, arguments: { questions } } })
  goOn.afterPress(task.id, '下一步', false)
  expect(textsOf(task)).toEqual(['我已点击网页上的「下一步」，请继续。'])
  expect(cardsOf(task).map(({ state }) => state)).toEqual(['closed'])
})

test.each([
  ['登录招聘网站', 1, true],
  ['填写网页上的验证码', 1, true],
  ['改正网页没有接受的内容', 1, false],
  [null, 0, false],
])('where the agent has left %s, another press has %d followers, a login: %s', (...given) => {
  const [action, count, isLogin] = given
  const left = action === null ? null : todo(action)
  const { task, goOn, userWasHere } = taskOf({ status: 'needs_user', todo: left })
  goOn.afterPress(task.id, '登录', false)
  expect(task.pending).toHaveLength(count)
  // What may be a login is kept.
  expect(userWasHere).toHaveBeenCalledTimes(count)
  const loggedIn = taskOf({ status: 'needs_user', todo: left })
  expect(loggedIn.goOn.afterLogin(loggedIn.task.id)).toBe(isLogin)
})
