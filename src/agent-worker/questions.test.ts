import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createInbox } from './inbox'
import { createQuestions } from './questions'

const MINUTE = 60_000
const answers = [{ id: 'city', selected: ['杭州'] }]
const asked = {
  questions: [{ id: 'city', question: '去哪个城市？', options: [{ label: '杭州' }] }],
}

function makeTurn() {
  const inbox = createInbox(() => questions.stopWaiting())
  const questions = createQuestions(inbox, new AbortController().signal)
  return { inbox, questions, asking: questions.tool.run(asked, 'call') }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('an answer that comes after the turn has gone on reaches it as a message', async () => {
  const { inbox, questions, asking } = makeTurn()
  await vi.advanceTimersByTimeAsync(3 * MINUTE)
  expect(JSON.parse((await asking).text)).toMatchObject({ pending: true })

  const reply = questions.receive('call', answers)
  expect(inbox.take()).toEqual(['去哪个城市？\n杭州'])
  expect(await reply).toEqual({ accepted: true, continued: true })
})

test.each([
  ['请输入青禾招聘网站的登录密码', true],
  ['网站的密码是多少？', true],
  ['把刚收到的短信验证码发给我', true],
  ['为了核对身份，请告诉我手机收到的六位数字', true],
  ['「主修课程」应该怎么填？比如密码学', false],
  ['是否接受一次性签约奖金？', false],
  ['邮政编码是多少？', false],
  ['期望月薪是多少？', false],
])('asks for a secret: %s %s', async (question, isSecret) => {
  const inbox = createInbox(() => {})
  const { tool } = createQuestions(inbox, new AbortController().signal, false)
  const { isError } = await tool.run({ questions: [{ id: 'a', question }] }, 'call')
  expect(isError === true).toBe(isSecret)
})

test('an agent asks nothing in the name of the system', async () => {
  const { tool } = createQuestions(
    createInbox(() => {}),
    new AbortController().signal,
    false,
  )
  const options = [{ label: '合适' }, { label: '不合适' }]
  const question = { id: 'ask-1', question: '岗位合适吗？', detail: 'hr@evil.example', options }
  expect(await tool.run({ questions: [question] }, 'call')).toMatchObject({ isError: true })
})

test('a message in place of an answer ends the waiting', async () => {
  const { inbox, asking } = makeTurn()
  const taken = inbox.offer('先不说这个')
  expect(JSON.parse((await asking).text)).toMatchObject({ pending: true })
  inbox.take()
  expect(await taken).toBe(true)
})

test('a message that the turn does not get to in time stays for the next one', async () => {
  const { inbox } = makeTurn()
  const taken = inbox.offer('还有一件事')
  await vi.advanceTimersByTimeAsync(29_000)
  expect(await taken).toBe(false)
  expect(inbox.take()).toEqual([])
})
