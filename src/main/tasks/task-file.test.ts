import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newTask } from './new-task'
import { restoreTasks } from './restore'
import { createTaskFile } from './task-file'
import { addMessage } from './task-messages'
import { emptyState } from './testing'

let folder = ''
let path = ''
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tasks-'))
  path = join(folder, 'tasks.json')
})
afterEach(() => rmSync(folder, { recursive: true }))

const ids = (count: number) =>
  Array.from(
    { length: count },
    (_, at) => `00000000-0000-4000-8000-${String(at).padStart(12, '0')}`,
  )
const message = (text: string, rest = {}) => ({ id: text, role: 'user', text, time: 't', ...rest })
const savedTasks = () => JSON.parse(readFileSync(path, 'utf8')) as Record<string, unknown>[]

function openClient() {
  const state = emptyState()
  const asides: string[] = []
  const log = vi.fn<(text: string) => void>()
  const file = createTaskFile({
    path,
    state,
    demoUrl: () => 'http://127.0.0.1:1/',
    onSetAside: (aside) => void asides.push(aside),
    log,
  })
  const restore = async () => {
    const { entries, migratedIds } = await file.load()
    restoreTasks(state, entries)
    file.startSaving()
    return migratedIds
  }
  return { state, file, restore, asides, log }
}

test('a start continues no run', async () => {
  const [running, queued, odd, upper] = ids(4)
  const entries = [
    {
      id: running,
      status: 'running',
      url: 'https://jobs.cn/a',
      messages: [message('去投递', { delivery: 'queued' }), 'no message'],
    },
    {
      id: queued,
      status: 'queued',
      profile: '档案',
      messages: [message('改一下', { delivery: 'queued', reviewRound: true })],
    },
    { id: odd, status: 'dancing', url: 'http://127.0.0.1:1/', isDemo: true, title: 7 },
    { id: upper!.replace('0', 'A') },
    null,
  ]
  writeFileSync(path, JSON.stringify(entries))
  const { state, restore, file } = openClient()
  await restore()

  const cut = {
    status: 'interrupted',
    attention: '上次运行已中断，请先核对网页，再发送消息继续。',
    epoch: null,
  }
  expect([...state.tasks.values()]).toMatchObject([
    { id: running, ...cut, browserUsed: true, initialUrl: 'https://jobs.cn/a', pending: [] },
    { id: queued, ...cut, pending: [{ text: '改一下', messageId: '改一下', profile: '档案' }] },
    { id: odd, status: 'idle', attention: null, browserUsed: false, title: '' },
  ])
  expect(state.tasks.get(running!)?.messages).toMatchObject([{ delivery: 'cancelled' }])

  file.persist(true)
  expect(savedTasks().map(({ id }) => id)).toEqual([running, queued, odd])
})

test('tasks that cannot be read are kept beside the new file, and the user hears of it once', async () => {
  writeFileSync(path, '[{"id": "broken')
  const { state, restore, file, asides } = openClient()
  file.persist(true)
  await restore()
  expect(readFileSync(path, 'utf8')).toBe('[{"id": "broken')

  newTask(state)
  file.persist(true)
  file.persist(true)
  expect(asides).toHaveLength(1)
  expect(readFileSync(asides[0]!, 'utf8')).toBe('[{"id": "broken')
  expect(savedTasks()).toHaveLength(1)
})

test('what only a newer client understands is kept beside the new file', async () => {
  const [id] = ids(1)
  const copy = join(folder, 'tasks.from-newer-client.json')
  const say = { type: 'text', text: '好', tone: 'warm' }
  const newer = JSON.stringify([{ id, messages: [message('好', { content: say })] }])
  writeFileSync(path, newer)
  const first = openClient()
  await first.restore()
  first.file.persist(true)
  expect(readFileSync(copy, 'utf8')).toBe(newer)

  rmSync(copy)
  const second = openClient()
  await second.restore()
  expect(readdirSync(folder)).toEqual(['tasks.json'])
})

test('a burst of changes is one write', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { state, restore, file } = openClient()
  await restore()
  const task = newTask(state)
  file.persist()
  vi.advanceTimersByTime(119)
  addMessage(task, 'user', '一')
  file.persist()
  vi.advanceTimersByTime(119)
  await nextTurn()
  expect(readdirSync(folder)).toEqual([])
  vi.advanceTimersByTime(1)
  vi.useRealTimers()
  await vi.waitFor(() => expect(savedTasks()).toMatchObject([{ messages: [{ text: '一' }] }]))
})

test('a save that fails is told, and the next one writes what it missed', async () => {
  const { state, restore, file, log } = openClient()
  await restore()
  newTask(state)
  rmSync(folder, { recursive: true })
  writeFileSync(folder, 'a file where the folder was')
  expect(() => file.persist(true)).toThrow('桌面任务保存失败，请检查磁盘空间后重试')
  file.persist()
  await vi.waitFor(() => expect(log).toHaveBeenCalledOnce())
  expect(log.mock.calls[0]?.[0]).toMatch(/^桌面任务保存失败：E/)

  rmSync(folder)
  file.persist()
  await vi.waitFor(() => expect(savedTasks()).toHaveLength(1))
})

test('only the latest messages are kept, and a review round until it is taken', async () => {
  const { state, restore, file } = openClient()
  await restore()
  const task = newTask(state)
  const round = { delivery: 'queued', reviewRound: true } as const
  addMessage(task, 'user', '改一下', round)
  for (let at = 0; at < 151; at += 1) addMessage(task, 'assistant', String(at))
  file.persist(true)
  const messages = savedTasks()[0]?.messages
  expect(messages).toHaveLength(151)
  expect(messages).toHaveProperty('0.text', '改一下')
  expect(messages).toHaveProperty('1.text', '1')
})

test('a conversation that had become an application is parted from it, once', async () => {
  const [mixed, plain] = ids(2)
  const started = { type: 'tool_result', name: 'start_application', callId: 'c', isError: false }
  const delegation = JSON.stringify({ ok: [{ continueHere: true, desktop: true }] })
  const old = {
    id: mixed,
    kind: 'application',
    status: 'running',
    positionId: 5,
    messages: [
      message('帮我找工作'),
      { ...message('好的'), role: 'assistant' },
      { ...message(''), role: 'tool', content: { ...started, text: delegation } },
    ],
  }
  const brief = message('请根据我选择的档案填写这个岗位')
  const fromTheStart = { ...old, id: plain, messages: [brief, ...old.messages] }
  writeFileSync(path, JSON.stringify([old, fromTheStart]))
  const before = readFileSync(path, 'utf8')

  const first = openClient()
  expect(await first.restore()).toEqual([mixed])
  first.file.persist(true)
  const second = openClient()
  expect(await second.restore()).toEqual([])

  const [conversation, application, untouched] = second.state.tasks.values()
  expect(conversation).toMatchObject({
    id: mixed,
    kind: 'conversation',
    title: '帮我找工作',
    status: 'idle',
    legacyPositionId: 5,
    delegatedApplicationIds: [application?.id],
  })
  expect(application).toMatchObject({
    originConversationId: mixed,
    legacyMigrated: true,
    status: 'needs_user',
    positionId: null,
    messages: [{ role: 'system' }, { role: 'assistant', text: '好的' }],
  })
  expect(untouched).toMatchObject({ id: plain, kind: 'application', positionId: 5 })
  expect(readFileSync(join(folder, 'tasks.before-role-split.json'), 'utf8')).toBe(before)
})
