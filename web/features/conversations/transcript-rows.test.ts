import { expect, test } from 'vitest'
import { buildChatItems } from './chat-items'
import { durationText, processDuration, processSummary } from './process-summary'
import { message, reply, toolCall, toolResult, userText } from './testing'
import { keepSameRows, transcriptRows } from './transcript-rows'

const rowsOf = (messages: Parameters<typeof buildChatItems>[0], running = false) =>
  transcriptRows(buildChatItems(messages), running, false)

test('the author opens each run of replies; work does not break a run', () => {
  const notice = message({ type: 'status', status: 'IDLE' })
  const rows = rowsOf([
    reply('一'),
    toolCall('a', 'observe'),
    reply('二'),
    userText('好'),
    reply('三'),
    notice,
    reply('四'),
  ])
  expect(
    rows
      .filter(({ showAuthor }) => showAuthor)
      .map(({ id }) => rows.findIndex((row) => row.id === id)),
  ).toEqual([0, 4, 6])
})

test('the last stretch of work is under way until the assistant speaks', () => {
  const work = [userText('开始'), toolCall('a', 'observe')]
  const running = (messages: typeof work) =>
    rowsOf(messages, true).filter((row) => row.running).length
  expect(running([...work, userText('快点')])).toBe(1)
  expect(running([...work, reply('好了')])).toBe(0)
})

test('a new message leaves the rows before it as they were', () => {
  const messages = [userText('开始'), toolCall('a', 'observe'), toolResult('a'), userText('继续')]
  const before = rowsOf(messages)
  const after = keepSameRows(before, rowsOf([...messages, reply('好')]))
  expect(after.slice(0, 3).every((row, i) => row === before[i])).toBe(true)
  const changed = keepSameRows(before, rowsOf([...messages.slice(0, 2), messages[3]!]))
  expect(changed.map((row, i) => row === before[i])).toEqual([true, false, true])
})

const step = (id: string, result = {}) => [toolCall(id, 'observe'), toolResult(id, result)]
const failed = step('b', { isError: true })
const stopped = step('c', { isError: true, interruptedBy: 'user_stop' })

test.each([
  [[...step('a'), ...failed, ...stopped], false, '执行过程有异常', '第 2 步失败'],
  [[...failed, ...step('a')], false, '执行过程', '已完成 1 步'],
  [[...step('a'), ...stopped], false, '操作已中断', '已完成 1 步'],
  [step('a'), false, '执行过程', '已完成 1 步'],
  [step('a', { text: '还没有执行：先问你' }), false, '执行过程', ''],
  [[...step('a'), toolCall('d', 'search_jobs')], true, '搜索符合条件的岗位', '进行到第 2 步'],
  [[reply('', { reasoning: '嗯' })], true, '思考中…', ''],
])('work is summed up: %#', (messages, running, label, meta) => {
  expect(processSummary(buildChatItems(messages), running)).toMatchObject({ label, meta })
})

test.each([
  [null, '查看过程'],
  [500, '用时不足 1 秒'],
  [59_900, '用时 59 秒'],
  [120_000, '用时 2 分'],
  [125_000, '用时 2 分 5 秒'],
])('%s ms reads %s', (duration, text) => {
  expect(durationText(duration)).toBe(text)
})

test('the time runs from the request to the reply', () => {
  const [call, result] = step('a')
  const items = buildChatItems([call!, result!])
  expect(processDuration(items)).toBe(1000)
  expect(processDuration(items, result!.createdAt.getTime() - 5000)).toBe(5000)
  expect(processDuration([])).toBeNull()
})
