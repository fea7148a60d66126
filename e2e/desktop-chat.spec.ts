import { conversation, playClient } from './desktop-chat-client'
import { expect, test } from './product'

const at = (second: number) => new Date(Date.UTC(2026, 11, 31, 8, 0, second)).toISOString()

function message(seq: number, role: string, content: { type: string; [field: string]: unknown }) {
  const { type } = content
  return { id: `m${seq}`, taskId: 'task-1', turn: 2, seq, role, type, content, createdAt: at(seq) }
}

const request = message(1, 'user', { type: 'text', text: '帮我投递一个岗位' })
const fill = {
  actions: [{ type: 'fill' }, { type: 'fill' }, { type: 'click' }, { type: 'upload' }],
}
const step = message(2, 'assistant', {
  type: 'tool_call',
  callId: 'a',
  name: 'act',
  arguments: fill,
})
const done = message(3, 'tool', { type: 'tool_result', callId: 'a', name: 'act', isError: false })

test('a conversation from the first sentence to the reply', async ({ page }) => {
  const client = await playClient(page)
  await page.goto('/desktop-chat')
  const input = page.getByRole('textbox', { name: '给求职助手发送消息' })

  await page.getByRole('button', { name: '帮我投递一个岗位' }).click()
  await expect(input).toBeFocused()
  await client.failNext('上一轮正在停止，请稍候再继续')
  await input.press('Enter')
  await expect(page.getByText('上一轮正在停止，请稍候再继续 · 输入已保留')).toBeVisible()
  await input.press('Enter')
  await expect(input).toHaveValue('')
  const [first, second] = await client.calls('send')
  expect(second).toEqual(first)

  const running = { inFlight: true, status: 'running' }
  await client.push({ task: conversation({ ...running, messages: [request, step] }) })
  await expect(page.getByText('填写表单、点击页面元素…')).toBeVisible()
  await page.getByRole('button', { name: '停止操作' }).click()
  expect(await client.calls('stop')).toEqual([['task-1']])

  const streaming = { attemptId: 'x', createdAt: at(4), text: '已经**填好', reasoning: '' }
  const messages = [request, step, done]
  await client.push({ task: conversation({ ...running, messages, streaming }) })
  await expect(page.getByText('已经')).toBeVisible()
  const reply = message(5, 'assistant', {
    type: 'text',
    text: '已经**填好**了<img src=x onerror="document.title=1"> [看](javascript:alert(1))',
  })
  await client.push({ task: conversation({ messages: [...messages, reply] }) })
  await expect(page.locator('strong', { hasText: '填好' })).toBeVisible()
  await expect(page.locator('a[href^="javascript"]')).toHaveCount(0)
  await expect(page.locator('.chat-response img')).toHaveCount(0)

  await page.getByRole('button', { name: '展开执行过程，执行过程' }).click()
  await expect(page.getByRole('button', { name: '填写表单、点击页面元素 完成' })).toBeVisible()
})

test('what is not sent yet outlives the page: text, files and answers', async ({ page }) => {
  const questions = [{ id: 'q', question: '期望薪资？' }]
  const ask = {
    type: 'tool_call',
    callId: 'q',
    name: 'ask_user_question',
    arguments: { questions },
  }
  const result = { type: 'tool_result', callId: 'q', name: 'ask_user_question', isError: false }
  const waits = { ...result, text: '{"pending":true}' }
  await playClient(page, {
    task: conversation({
      kind: 'application',
      messages: [message(1, 'assistant', ask), message(2, 'tool', waits)],
    }),
  })
  await page.goto('/desktop-chat')
  const input = page.getByRole('textbox', { name: '给求职助手发送消息' })
  const answer = page.getByRole('textbox', { name: '期望薪资？：自定义答案' })
  const file = page.getByText('成绩单.txt')
  await input.fill('请看附件')
  await answer.fill('15k')
  await page
    .locator('input[type=file][multiple]')
    .setInputFiles({ name: '成绩单.txt', mimeType: 'text/plain', buffer: Buffer.from('90') })
  await expect(file).toBeVisible()

  await page.reload()
  await expect(file).toBeVisible()
  await expect(input).toHaveValue('请看附件')
  await expect(answer).toHaveValue('15k')
  await page.getByRole('button', { name: '移除 成绩单.txt' }).click()
  await expect(file).toBeHidden()
  await page.reload()
  await expect(answer).toHaveValue('15k')
  await expect(file).toBeHidden()
})

test('an application asks, waits and is approved in the chat', async ({ page }) => {
  const questions = ['期望城市？', '到岗时间？', '期望薪资？'].map((question, i) => ({
    id: `q${i}`,
    question,
  }))
  const ask = message(4, 'assistant', {
    type: 'tool_call',
    callId: 'q',
    name: 'ask_user_question',
    arguments: { questions },
  })
  const application = (fields: object) =>
    conversation({ kind: 'application', status: 'needs_user', messages: [request, ask], ...fields })
  const client = await playClient(page, { task: application({}) })
  await page.goto('/desktop-chat')

  await page.getByLabel('到岗时间？：自定义答案').fill('下周')
  await page.getByRole('button', { name: '先提交已填的 1 项' }).click()
  const [answer] = await client.calls('answerQuestion')
  expect(answer).toEqual([
    'task-1',
    {
      callId: 'q',
      answers: [
        { id: 'q0', selected: [] },
        { id: 'q1', selected: [], custom: '下周' },
        { id: 'q2', selected: [] },
      ],
      text: '期望城市？\n已跳过\n\n到岗时间？\n下周\n\n期望薪资？\n已跳过',
    },
  ])

  const id = 'a2f8a1e0-0000-4000-8000-000000000000'
  const todo = { id, kind: 'action', action: '登录招聘网站', createdAt: at(5) }
  await client.push({ task: application({ todo }) })
  const input = page.getByRole('textbox', { name: '给求职助手发送消息' })
  await input.fill('写到一半')
  await page.getByRole('button', { name: '已完成登录，检查并继续' }).click()
  expect(await client.calls('send')).toMatchObject([
    [{ text: '已完成，请检查当前页面后继续。', attachments: [] }],
  ])
  await expect(input).toHaveValue('写到一半')

  const confirmation = { id, summary: '姓名：张三', operation: 'save', status: 'pending' }
  await client.push({ task: application({ submissionConfirmation: confirmation, todo }) })
  await expect(page.getByText('是否暂存这次填写的内容？')).toBeVisible()
  await expect(page.getByText('登录招聘网站')).toHaveCount(0)
  await page.getByRole('button', { name: '暂不保存' }).click()
  expect(await client.calls('confirm')).toEqual([['task-1', id, false]])
  await expect(page.getByText('已暂停提交，可在当前申请中说明需要修改的内容')).toBeVisible()

  await client.push({ task: application({ status: 'closed' }) })
  await expect(page.getByText('任务已结束，对话记录已保留。')).toBeVisible()
  await expect(input).toHaveCount(0)
})

test('of a long conversation only what is near is drawn', async ({ page }) => {
  const messages = Array.from({ length: 2000 }, (_, i) =>
    message(i, i % 2 ? 'assistant' : 'user', {
      type: 'text',
      text: `第 ${i} 句`.padEnd(200, '。'),
    }),
  )
  await playClient(page, { task: conversation({ messages }) })
  await page.goto('/desktop-chat')
  const replies = page.locator('[data-replay-message-id]')
  await expect(replies.last()).toBeInViewport()
  await expect(replies.last()).toContainText('第 1999 句')
  expect(await replies.count()).toBeLessThan(100)

  const view = page.getByRole('region', { name: '求职对话记录' }).locator('> div').first()
  await view.evaluate((element) => element.scrollTo(0, 0))
  await expect(page.getByText('第 0 句')).toBeInViewport()
  await page.getByRole('button', { name: '回到最新消息' }).click()
  await expect(replies.last()).toBeInViewport()
})
