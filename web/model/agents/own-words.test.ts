import { expect, it } from 'vitest'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { heardIn, questionId } from './own-words'

type Said = Pick<TaskMessage, 'role' | 'content'>

const text = (role: 'user' | 'assistant', words: string): Said => ({
  role,
  content: { type: 'text', text: words },
})
const page: Said = {
  role: 'tool',
  content: { type: 'tool_result', callId: 'page', name: 'observe', isError: false },
}

it('hears what its user has answered since a page was read, not what the agent goes on to say', () => {
  const talk = [text('user', '有类似的吗'), text('assistant', '青禾科技也在招'), text('user', '好')]
  const before = [text('user', '看看这个岗位'), page, text('assistant', '一个前端岗位')]
  const own = text('assistant', '不客气，面试我来处理')
  expect(heardIn([...before, ...talk, own]).talk).toEqual(['有类似的吗', '青禾科技也在招', '好'])
})

const job: Said = {
  role: 'tool',
  content: { type: 'tool_result', callId: 'job', name: 'read_job', isError: false },
}

it.each([
  ['nobody', text('assistant', '好的'), true],
  ['a page', page, false],
  ['an employer', job, false],
  ['an e-mail', text('user', `看看这封邮件：${'感谢关注。'.repeat(40)}`), false],
])('knows whether it has read somebody else: %s', (_, message, isPrivate) => {
  expect(heardIn([text('user', '这家挂了'), message]).isPrivate).toBe(isPrivate)
})

it('hears which of the system’s own questions still wait', () => {
  const question = {
    id: questionId('进度'),
    question: '要更新进度吗？',
    options: [{ label: '更新' }, { label: '不' }],
  }
  const content = { type: 'tool_call', callId: 'card', name: 'ask_user_question' } as const
  const card: Said = {
    role: 'assistant',
    content: { ...content, arguments: { questions: [question] } },
  }
  const talk = [page, card, text('user', '看看赤竹的进度')]
  expect(heardIn(talk).talk).toEqual([question.id, '看看赤竹的进度'])
  const questionReply = { callId: 'card', answers: [{ id: question.id, selected: ['更新'] }] }
  const answer: Said = { role: 'user', content: { type: 'text', text: '更新', questionReply } }
  expect(heardIn([...talk, answer]).talk).toEqual(['看看赤竹的进度'])
})
