import { describe, expect, test } from 'vitest'
import { toolActivityLabel } from '@/web/features/tasks'
import { buildChatItems, type ChatItem, groupChatItems, type ToolItem } from './chat-items'
import { message, reply, toolCall, toolResult, userText } from './testing'
import { summarizeToolResults, toolResultText } from './tool-results'

const draft = {
  taskId: 'task-1',
  attemptId: 'a1',
  turn: 2,
  step: 1,
  text: '',
  reasoning: '',
  createdAt: new Date(),
}
const question = { questions: [{ id: 'q', question: '期望薪资？' }] }
const steps = (items: ChatItem[]) => items.filter((item): item is ToolItem => item.kind === 'tool')
const shape = (items: ChatItem[]) =>
  groupChatItems(items).map((group) =>
    group.kind === 'process' ? group.items.length : group.item.kind,
  )

test('a call and its result are one step, whichever comes first', () => {
  const [first, orphan] = steps(
    buildChatItems([
      toolCall('a', 'observe'),
      toolResult('b', { name: 'tabs' }),
      toolResult('a'),
      toolCall('a', ''),
    ]),
  )
  expect(first).toMatchObject({ id: 'tool:a', name: 'observe', resultContent: { callId: 'a' } })
  expect(orphan).toMatchObject({ name: 'tabs', call: null })
  expect(orphan?.question).toBeUndefined()
})

test('what the system wrote for the agent is not shown', () => {
  const context = '# 任务上下文\n\n**目标岗位页面**: x\n**用户简历资料**'
  const time = '{"now":"2026-12-31T08:00:00Z","timeZone":"Asia/Shanghai","localTime":"16:00"}'
  const items = buildChatItems([
    userText(context, {}, { turn: 1 }),
    userText('[系统自动检查] 请检查', {}, { turn: 5 }),
    userText(`你好\n\n本轮系统时间（相对日期以此为准）：${time}`),
    userText(context, {}, { turn: 2 }),
    reply('  '),
    message({ type: 'retry', retry: 1, maxRetries: 3, delayMs: 1, code: 'x', message: 'ECONN' }),
  ])
  const texts = items.map((item) => (item.kind === 'text' ? item.content.text : item.kind))
  expect(texts).toEqual(['你好', context, 'system'])
  expect(items.at(-1)).toMatchObject({ content: { message: '服务暂时繁忙，正在重新尝试。' } })
})

test('work is folded together; words, questions and notices stand alone', () => {
  const messages = [
    userText('开始'),
    toolCall('a', 'observe'),
    reply('', { reasoning: '想一想' }),
    toolCall('b', 'act'),
    reply('好了'),
    toolCall('q', 'ask_user_question', question),
    toolCall('c', 'act'),
  ]
  expect(shape(buildChatItems(messages))).toEqual(['text', 3, 'text', 'tool', 1])
  // The reply counts as work until its first word.
  expect(shape(buildChatItems(messages, { ...draft, reasoning: '嗯' })).at(-1)).toBe(2)
  expect(shape(buildChatItems(messages, { ...draft, text: '已' })).at(-1)).toBe('text')
  expect(buildChatItems(messages, draft)).toHaveLength(messages.length)
})

describe('a step’s label', () => {
  const label = (name: string, ...types: unknown[]) => {
    const [step] = steps(
      buildChatItems([toolCall('a', name, { actions: types.map((type) => ({ type })) })]),
    )
    return toolActivityLabel(step!)
  }

  test.each([
    [['act', 'fill', 'fill', 'click', 'upload'], '填写表单、点击页面元素'],
    [['act'], '操作页面'],
    [['act', 'dance', null], '操作页面'],
    [['act', 'constructor'], '操作页面'],
    [['search_jobs'], '搜索符合条件的岗位'],
    [['request_user_action'], '执行任务操作'],
  ] as const)('%j reads %s', ([name, ...types], text) => {
    expect(label(name, ...types)).toBe(text)
  })
})

test('a step that the user interrupted is no failure', () => {
  const stopped = { isError: true, interruptedBy: 'user_close', text: 'aborted' }
  const items = buildChatItems([toolResult('a'), toolResult('b', stopped)])
  expect(summarizeToolResults(items)).toEqual({ failed: false, interrupted: true, completed: 1 })
  expect(toolResultText(steps(items)[1]!.resultContent!)).toBe('你已关闭任务，本次操作已中断。')
})
