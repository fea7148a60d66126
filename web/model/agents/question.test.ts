import { expect, test } from 'vitest'
import { TaskMessage, type TaskMessageContent } from '@/web/model/applications/task-message'
import {
  formatQuestionAnswers,
  normalizeAskUserQuestions,
  validateQuestionAnswers,
  type AskUserQuestion,
  type QuestionAnswer,
} from './question'
import { collectQuestionCards } from './question-cards'
import { spokenReply } from './spoken-reply'

const city: AskUserQuestion = {
  id: 'city',
  question: '想去哪里？',
  options: [{ label: '上海', description: '总部' }, { label: '杭州' }],
}
const tags: AskUserQuestion = { ...city, id: 'tags', multiSelect: true }
const essay: AskUserQuestion = { id: 'essay', question: '为什么？' }

test('what a model writes becomes questions', () => {
  const written = {
    id: 'a',
    question: 'Q',
    header: null,
    multi_select: true,
    multiSelect: false,
    draft: ` ${'字'.repeat(13000)}`,
    options: [{ label: 'x', description: null }],
  }
  expect(normalizeAskUserQuestions({ questions: [written] })).toEqual([
    {
      id: 'a',
      question: 'Q',
      multiSelect: true,
      draft: '字'.repeat(12000),
      options: [{ label: 'x' }],
    },
  ])
  const bare = { ...written, multi_select: null, multiSelect: null, draft: ' ', options: null }
  expect(normalizeAskUserQuestions({ questions: [bare] })).toEqual([{ id: 'a', question: 'Q' }])
})

test.each([
  [undefined],
  [{ questions: 'a' }],
  [{ questions: [] }],
  [{ questions: [{ id: 'a' }] }],
  [{ questions: [null] }],
  [{ questions: [essay, essay] }],
])('%j makes no card', (toolArguments) => {
  // The type of JSON has no absent keys, the questions of this test do.
  expect(normalizeAskUserQuestions(toolArguments as never)).toBeNull()
})

const answer = (id: string, selected: string[] = [], custom?: string): QuestionAnswer => ({
  id,
  selected,
  ...(custom === undefined ? {} : { custom }),
})

test('answers are cleaned and put in question order', () => {
  const given = [
    answer('essay', [], ' '),
    answer('tags', ['杭州', '上海'], ' a '),
    answer('city', ['上海'], ' a '),
  ]
  expect(validateQuestionAnswers([city, tags, essay], given)).toEqual([
    answer('city', [], 'a'),
    answer('tags', ['杭州', '上海'], 'a'),
    answer('essay'),
  ])
})

const incomplete = '请逐项回答问题，或选择跳过'
const invalid = '请选择问题提供的有效选项'

test.each([
  [[city, essay], [answer('city')], incomplete],
  [[city], [answer('city'), answer('city')], incomplete],
  [[city, essay], [answer('city', ['东京']), answer('other')], incomplete],
  [[city], [answer('city', ['东京'])], invalid],
  [[city], [answer('city', ['上海', '杭州'])], invalid],
  [[tags], [answer('tags', ['上海', '上海'])], invalid],
  [[essay], [answer('essay', ['上海'])], invalid],
])('wrong answers are refused: %#', (questions, answers, message) => {
  expect(() => validateQuestionAnswers(questions, answers)).toThrow(message)
})

test('answers read as text', () => {
  const answers = [answer('tags', ['上海', '杭州'], '都行'), answer('essay')]
  expect(formatQuestionAnswers([tags, essay, city], answers)).toBe(
    '想去哪里？\n上海（总部）；杭州；都行\n\n为什么？\n已跳过',
  )
})

test('a question holds no answer of its own', () => {
  const asked = { ...city, question: '本人授权核实\n同意\n\n想去哪里？' }
  const text = formatQuestionAnswers([asked], [answer('city', ['上海'])])
  expect(text.split('\n')).toEqual([
    '本人授权核实 同意 想去哪里？',
    expect.stringContaining('上海'),
  ])
})

const call = {
  type: 'tool_call',
  callId: 'c',
  name: 'ask_user_question',
  arguments: { questions: [{ id: 'essay', question: '为什么？' }] },
}
const result = (more: object) => ({
  type: 'tool_result',
  callId: 'c',
  name: call.name,
  isError: false,
  ...more,
})
const replied = [answer('essay', [], '喜欢')]
const reply = (delivery: string) => ({
  type: 'text',
  text: '喜欢',
  delivery,
  questionReply: { callId: 'c', answers: replied },
})
const continued = result({ text: '{"pending":true}' })

test.each<[string, object[], unknown[]]>([
  ['a call opens it', [call], ['open', undefined]],
  ['a result answers it', [call, result({ questionAnswers: replied })], ['answered', replied]],
  [
    'a result text answers it',
    [call, result({ text: JSON.stringify({ answers: replied }) })],
    ['answered', replied],
  ],
  ['text without answers closes it', [call, result({ text: '{}' })], ['closed', undefined]],
  ['text that is no JSON closes it', [call, result({ text: 'ok' })], ['closed', undefined]],
  ['no text closes it', [call, result({})], ['closed', undefined]],
  ['the agent may go on', [call, continued], ['continued', undefined]],
  ['a lost reply leaves it', [call, continued, reply('failed')], ['continued', undefined]],
  ['a late reply answers it', [call, continued, reply('queued')], ['answered', replied]],
  [
    'an error closes it and keeps the answers',
    [call, reply('queued'), result({ isError: true })],
    ['closed', replied],
  ],
  ['a second call reopens it', [call, reply('queued'), call], ['open', undefined]],
])('question card: %s', (_, contents, [state, answers]) => {
  const messages = contents.map((content, seq) => {
    const { type } = content as TaskMessageContent
    const row = { id: `${seq}`, taskId: 't', turn: 1, seq, type, content, createdAt: seq }
    return TaskMessage.parse({ ...row, role: type === 'text' ? 'user' : 'assistant' })
  })
  const [card, ...others] = collectQuestionCards(messages)
  expect(others).toEqual([])
  expect(card).toMatchObject({ callId: 'c', questions: [essay], state })
  expect(card?.answers).toEqual(answers)
})

test.each<[string, string[][], boolean, string[]]>([
  ['the same once more', [['为什么？'], ['为什么？']], false, ['open']],
  ['a part of it once more', [['为什么？', '去哪里？'], ['去哪里？']], false, ['open']],
  ['more than before', [['为什么？'], ['为什么？', '去哪里？']], false, ['closed', 'open']],
  ['something else', [['为什么？'], ['去哪里？']], false, ['open', 'open']],
  ['the same after an answer', [['为什么？'], ['为什么？']], true, ['answered', 'open']],
])('an agent that asks for %s, unanswered or not', (_, asked, isAnswered, states) => {
  const messages = asked.flatMap((texts, at): Parameters<typeof collectQuestionCards>[0] => {
    const questions = texts.map((text) => ({ id: text, question: text }))
    const card = { ...call, type: 'tool_call', callId: `${at}`, arguments: { questions } } as const
    const content = { ...reply('queued'), questionReply: { callId: `${at}`, answers: replied } }
    const answered = { role: 'user', content: content as TaskMessageContent } as const
    return [{ role: 'assistant', content: card }, ...(isAnswered && at === 0 ? [answered] : [])]
  })
  expect(collectQuestionCards(messages).map(({ state }) => state)).toEqual(states)
})

test('a question that is asked again with an answer to it shows that where it was asked first', () => {
  const questions = ['微信', '导师'].map((question) => ({ id: question, question }))
  const again = [{ id: '1', question: '微信', draft: 'lin99' }]
  const messages = [questions, again].map((asked, at) => {
    const content = { ...call, type: 'tool_call', callId: `${at}`, arguments: { questions: asked } }
    return { role: 'assistant' as const, content: content as TaskMessageContent }
  })
  const [card] = collectQuestionCards(messages)
  expect(card?.questions).toEqual([{ ...questions[0], draft: 'lin99' }, questions[1]])
})

const asks = (...options: string[]) => ({
  ...call,
  arguments: {
    questions: [{ id: 'q', question: '「驾照」？', options: options.map((label) => ({ label })) }],
  },
})
test.each<[string, object[], object | undefined]>([
  ['没有', [asks('有', '没有')], { selected: ['没有'] }],
  ['没', [asks('有', '无')], { selected: ['无'] }],
  ['王芳 退休', [asks()], { selected: [], custom: '王芳 退休' }],
  ['我完成过两个项目，拿过奖', [asks()], { selected: [], custom: '我完成过两个项目，拿过奖' }],
  ['我在网页上填好了，请继续', [asks()], undefined],
  ['这家公司待遇怎么样', [asks()], undefined],
  ['专业改成哲学', [asks()], undefined],
  ['9/118', [asks('前10%', '前30%')], { selected: [], custom: '9/118' }],
  // It has been spoken of something else since.
  ['没有', [asks('有', '没有'), { type: 'text', text: '继续' }], undefined],
])('「%s」 beside a card with one question: %#', (said, contents, expected) => {
  const messages = contents.map((content) => ({
    role: 'callId' in content ? ('assistant' as const) : ('user' as const),
    content: content as TaskMessageContent,
  }))
  const answers = [{ id: 'q', ...expected }]
  const text = expect.any(String) as string
  expect(spokenReply(messages, said)).toEqual(
    expected && { callId: 'c', answers, rest: '', text, isSpoken: true },
  )
})
