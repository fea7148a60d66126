import { mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import type { QuestionBatch } from '@/web/model/agents/question-cards'
import { questionHeaderTags } from './question-card-rules'
import TaskUserQuestionCard from './TaskUserQuestionCard.vue'

beforeEach(() => setActivePinia(createPinia()))

const options = [{ label: '北京' }, { label: '上海' }]
const batch: QuestionBatch = {
  callId: 'call-1',
  state: 'open',
  questions: [
    { id: 'city', question: '想去哪个城市？', options },
    { id: 'cities', question: '还能去哪些城市？', options, multiSelect: true },
    { id: 'why', question: '为什么投递？' },
  ],
}
const drafted: QuestionBatch = {
  callId: 'call-2',
  state: 'open',
  questions: [{ id: 'why', question: '为什么投递？', draft: '草稿' }],
}

const open = (shown: QuestionBatch = batch, props = {}) =>
  mount(TaskUserQuestionCard, { props: { batch: shown, ...props }, attachTo: document.body })
const part = (card: VueWrapper, index: number) => card.findAll('[role=group]')[index]!
const field = (card: VueWrapper, index: number) => part(card, index).get('input, textarea')
const press = (card: VueWrapper, index: number, text: string) =>
  part(card, index)
    .findAll('button')
    .find((button) => button.text() === text)!
    .trigger('click')
const submitButton = (card: VueWrapper) => card.get('footer button')
async function submit(card: VueWrapper) {
  await submitButton(card).trigger('click')
  return card.emitted('submit')?.at(-1)
}

test('of three questions one is answered: the others go as skipped', async () => {
  const card = open()
  expect(submitButton(card).attributes('disabled')).toBeDefined()
  await press(card, 0, '上海')
  expect(submitButton(card).text()).toBe('先提交已填的 1 项')
  expect(card.text()).toContain('已填 1 / 3 项（其余 2 项暂按跳过提交）')
  expect(await submit(card)).toEqual([
    'call-1',
    [
      { id: 'city', selected: ['上海'] },
      { id: 'cities', selected: [] },
      { id: 'why', selected: [] },
    ],
  ])
})

test('the parts of one thing are fields under its name', async () => {
  const ask = (id: string, more = {}) => ({ id, question: `「${id}」应该怎么填？`, ...more })
  const header = '家庭成员1'
  const kin = [{ label: '父亲' }, { label: '母亲' }]
  const questions = [
    ask('婚姻状况'),
    ask('家庭成员1称谓', { header, options: kin }),
    ask('家庭成员1姓名', { header }),
  ]
  const card = open({ callId: 'call-4', state: 'open', questions })
  const person = card.get('fieldset')
  expect(person.text()).toMatch(/^家庭成员1\s*跳过称谓.*姓名$/s)
  await person.get('button').trigger('click')
  await press(card, 0, '跳过')
  expect((await submit(card))?.[1]).toEqual(questions.map(({ id }) => ({ id, selected: [] })))
  await person.get('select').setValue('母亲')
  await person.get('input').setValue('李秀英')
  expect(await submit(card)).toEqual([
    'call-4',
    [
      { id: '婚姻状况', selected: [] },
      { id: '家庭成员1称谓', selected: ['母亲'] },
      { id: '家庭成员1姓名', selected: [], custom: '李秀英' },
    ],
  ])
})

test('a question whose header names its topic is shown whole', () => {
  const header = '期望薪资'
  const questions = [
    { id: 'pay', header, question: '税前每月期望多少？', detail: '税前', options },
    { id: 'bonus', header, question: '「期望薪资构成」更看重哪些？', multiSelect: true, options },
    { id: 'town', header: '工作城市', question: '「工作城市安排」能否接受调动？' },
  ]
  const card = open({ callId: 'call-4', state: 'open', questions })
  expect(card.find('fieldset').exists()).toBe(false)
  for (const { question } of questions) expect(card.text()).toContain(question)
})

test('whether something may be done is chosen, not written or skipped', async () => {
  const consent = [{ label: '开始投递' }, { label: '不投递' }]
  const questions = [{ id: 'ask-1', question: '要开始投递吗？', options: consent }]
  const card = open({ callId: 'call-3', state: 'open', questions })
  expect(card.get('section').attributes('aria-label')).toBe('需要你决定')
  expect(card.find('input, textarea').exists()).toBe(false)
  expect(card.text()).not.toMatch(/跳过|补传/)
  await press(card, 0, '不投递')
  expect(await submit(card)).toEqual(['call-3', [{ id: 'ask-1', selected: ['不投递'] }]])
})

test('typed words replace a single choice and join several', async () => {
  const card = open()
  await field(card, 0).setValue('杭州')
  await press(card, 0, '北京')
  expect(field(card, 0).element).toHaveProperty('value', '')
  await field(card, 0).setValue('苏州')
  await press(card, 1, '上海')
  await press(card, 1, '北京')
  await field(card, 1).setValue(' 广州 ')
  expect((await submit(card))?.[1]).toEqual([
    { id: 'city', selected: [], custom: '苏州' },
    { id: 'cities', selected: ['上海', '北京'], custom: '广州' },
    { id: 'why', selected: [] },
  ])
})

test('picked options can be taken over into words', async () => {
  const card = open()
  await press(card, 1, '上海')
  await press(card, 1, '北京')
  await press(card, 1, '带入微调')
  expect(field(card, 1).element).toHaveProperty('value', '上海、北京')
  expect(document.activeElement).toBe(field(card, 1).element)
})

test('a draft can be sent, changed, restored and skipped', async () => {
  const card = open(drafted)
  expect((await submit(card))?.[1]).toEqual([{ id: 'why', selected: [], custom: '草稿' }])
  await press(card, 0, '清空')
  await press(card, 0, '恢复草稿')
  expect(field(card, 0).element).toHaveProperty('value', '草稿')
  await field(card, 0).setValue('改过的草稿')
  await press(card, 0, '跳过')
  expect((await submit(card))?.[1]).toEqual([{ id: 'why', selected: [] }])
  await press(card, 0, '已跳过 · 恢复')
  expect(field(card, 0).element).toHaveProperty('value', '改过的草稿')
})

test('a refreshed batch keeps what was typed, another one starts over', async () => {
  const card = open(drafted)
  await field(card, 0).setValue('改过')
  await card.setProps({ batch: structuredClone(drafted) })
  expect(field(card, 0).element).toHaveProperty('value', '改过')
  await card.setProps({ batch: { ...drafted, callId: 'call-3' } })
  expect(field(card, 0).element).toHaveProperty('value', '草稿')
})

test('an answered batch shows what was sent and takes nothing', async () => {
  const card = open()
  const answers = [
    { id: 'city', selected: ['北京'] },
    { id: 'cities', selected: [] },
    { id: 'why', selected: [], custom: '喜欢' },
  ]
  await card.setProps({ batch: { ...batch, state: 'answered', answers } })
  expect(card.find('footer').exists()).toBe(false)
  expect(card.get('[aria-pressed=true]').text()).toBe('北京')
  expect(part(card, 1).text()).toContain('已跳过')
  expect(field(card, 2).element).toHaveProperty('value', '喜欢')
  expect(card.findAll('button:enabled, input:enabled, textarea:enabled')).toHaveLength(0)
})

test('the profile keeps answers that other forms ask for, unless the user wants it otherwise', async () => {
  const questions = [
    { id: 'mail', question: '「邮箱」应该怎么填？', keepAs: 'basic_info.email' },
    { id: 'why', question: '为什么投递？' },
  ]
  const card = open({ callId: 'call-4', state: 'open', questions })
  const tick = card.get<HTMLInputElement>('label input[type=checkbox]')
  expect(card.text()).toContain('把「邮箱」的回答存进档案')
  await field(card, 0).setValue('a@b.example')
  await field(card, 1).setValue('喜欢')
  const [mail, why] = ['a@b.example', '喜欢'].map((custom, at) => {
    return { id: questions[at]!.id, selected: [], custom }
  })
  expect((await submit(card))?.[1]).toEqual([{ ...mail, keep: true }, why])
  await tick.setValue(false)
  expect((await submit(card))?.[1]).toEqual([mail, why])
})

test('a locked card sends nothing, nor does a text that is too long', async () => {
  const locked = open(drafted, { busy: true })
  expect(await submit(locked)).toBeUndefined()
  expect(locked.findAll('[role=group] :is(button, textarea):enabled')).toHaveLength(0)

  const card = open(drafted)
  await field(card, 0).setValue('长'.repeat(12_001))
  expect(await submit(card)).toBeUndefined()
  expect(card.get('[role=alert]').text()).toBe('请检查答案长度。')
  await field(card, 0).setValue('短')
  expect(card.find('[role=alert]').exists()).toBe(false)
})

test.each([
  ['开放问题 · 实习经历 / 项目', '实习经历 · 项目'],
  ['单选题、可多选', ''],
  [undefined, ''],
])('header %s', (header, tags) => {
  expect(questionHeaderTags(header)).toBe(tags)
})

test('an answer that was told in the chat is put right on its card, which shows no other question', async () => {
  const answers = [{ id: 'why', selected: [], custom: '为什么要问' }]
  const spoken: QuestionBatch = { ...batch, state: 'answered', isSpoken: true, answers }
  const card = open(spoken)
  expect(card.findAll('[role=group]')).toHaveLength(1)
  await card.get('header button').trigger('click')
  await field(card, 0).setValue('想来')
  // The same conversation, read once more.
  await card.setProps({ batch: { ...spoken, answers: structuredClone(answers) } })
  expect(await submit(card)).toEqual(['call-1', [{ id: 'why', selected: [], custom: '想来' }]])
})
