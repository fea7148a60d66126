import { expect, test } from 'vitest'
import { buildReviewTimeline } from './review-timeline'
import { message, reply, toolCall, toolResult, userText } from './testing'

const questions = [
  {
    id: 'q',
    question: '期望城市？',
    detail: '可多选',
    options: [{ label: '北京' }, { label: '上海' }],
  },
]
const answers = [{ id: 'q', selected: ['北京'] }]
const details = (...messages: Parameters<typeof buildReviewTimeline>[0]) =>
  buildReviewTimeline(messages).map(({ actor, title, detail }) => [actor, title, detail])

test('a question and its answer are spelled out', () => {
  const call = toolCall('a', 'ask_user_question', { questions })
  const result = (text: object, fields = {}) =>
    toolResult('a', { name: 'ask_user_question', text: JSON.stringify(text), ...fields })
  expect(
    details(
      call,
      result({ pending: true }),
      result({ answers }, { isError: true }),
      result({ answers }),
      userText('北京', { questionReply: { callId: 'a', answers } }),
    ),
  ).toEqual([
    ['agent', '提问', '期望城市？\n可多选\n北京 / 上海'],
    ['user', '用户回答', '期望城市？\n北京'],
    ['user', '用户回答', '期望城市？\n北京'],
  ])
  expect(details(result({ answers }))).toEqual([['user', '用户回答', 'q\n北京']])
  const byOthers = result({ answers }, { isByOthers: true })
  expect(details(byOthers)).toEqual([['user', '分享页回答', 'q\n北京']])
})

test('words, files and decisions are listed by time', () => {
  const file = { id: 1, name: '简历.pdf', url: 'https://a.cn/1', mimeType: 'application/pdf' }
  const later = reply('收到')
  const status = (reason: string) => message({ type: 'status', status: 'IDLE', reason })
  expect(
    details(
      later,
      userText('请看', { attachments: [file] }, { createdAt: '2026-12-31T07:00:00Z' }),
      toolCall('b', 'request_user_action', { reason: '请登录', message: '需要登录' }),
      status('用户关闭了任务'),
      status('浏览器已过期'),
    ),
  ).toEqual([
    ['user', '用户消息', '请看\n附件：简历.pdf'],
    ['agent', '岚舟 AI 消息', '收到'],
    ['agent', '请求用户确认 / 操作', '需要登录\n请登录'],
    ['user', '用户操作', '用户关闭了任务'],
  ])
})
