import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { buildChatItems } from './chat-items'
import TaskChatTranscript from './TaskChatTranscript.vue'
import { message, reply, toolCall, toolResult, userText } from './testing'

beforeEach(() => setActivePinia(createPinia()))

const questions = [{ id: 'q', question: '期望城市？' }]
const ask = toolCall('q', 'ask_user_question', { questions })
const answer = toolResult('q', {
  name: 'ask_user_question',
  questionAnswers: [{ id: 'q', selected: [], custom: '杭州' }],
})
const step = toolCall('a', 'observe')
const file = { id: 1, name: 'a.pdf', url: 'https://a.example/a.pdf', mimeType: 'application/pdf' }
const messages = [
  userText('开始', { delivery: 'failed', attachments: [file] }),
  step,
  toolResult('a', { text: '页面已就绪' }),
  reply('好了'),
  ask,
  answer,
  message({ type: 'status', status: 'CLOSED', reason: '用户关闭了任务' }),
]
const items = buildChatItems(messages)

test('a conversation shows cards and small notices, and seeks nothing', () => {
  const view = mount(TaskChatTranscript, { props: { items } })
  expect(view.text()).toContain('未处理 · 可重新发送')
  expect(view.text()).toContain('已补充信息')
  expect(view.text()).toContain('已关闭 · 用户关闭了任务')
  expect(view.find('[aria-label="用户交互回放"]').exists()).toBe(false)
  expect(view.find('[aria-label="定位这条消息的回放"]').exists()).toBe(false)
})

test('a replay spells out what was asked and decided, and every row seeks it', async () => {
  const view = mount(TaskChatTranscript, { props: { items, selectable: true } })
  const press = (text: string) =>
    view
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')

  await press('定位回答')
  expect(view.emitted('select-message')).toEqual([[answer]])
  await press('定位操作')
  const bubble = view.find('[aria-label="定位这条消息的回放"]')
  view.element.addEventListener('click', (event: Event) => event.preventDefault())
  await bubble.find('a').trigger('click')
  await bubble.find('a').trigger('keydown', { key: 'Enter' })
  await bubble.trigger('keydown', { key: 'Enter' })
  expect(view.emitted('select')).toEqual([[items.at(-1)], [items[0]]])
})

test('the replay’s place opens the folded work it lies in', async () => {
  const view = mount(TaskChatTranscript, { props: { items, selectable: true } })
  expect(view.text()).not.toContain('检查页面内容')
  await view.setProps({ activeMessageId: step.id })
  expect(view.text()).toContain('页面已就绪')
})
