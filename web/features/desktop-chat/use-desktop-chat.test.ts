import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { manualDoneReply } from '@/web/model/applications/waiting-hint'
import type { ChatBridge } from '@/web/model/client/desktop-bridges'
import type { ChatStateInput } from '@/web/model/client/desktop-state'
import { waitingHintOf } from './desktop-chat-rules'
import { useDesktopChat } from './use-desktop-chat'

const upload = vi.hoisted(() => vi.fn<(material: object) => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial: upload }))

type Task = NonNullable<ChatStateInput['task']>

const taskState = (fields: Partial<Task> = {}): Task => ({
  id: 'task-1',
  kind: 'conversation',
  applicationTasks: [],
  status: 'idle',
  inFlight: false,
  stopping: false,
  attention: null,
  todo: null,
  submissionConfirmation: null,
  pendingSubmission: null,
  messages: [],
  streaming: null,
  ...fields,
})

async function open(task: Task | null = taskState()) {
  let state: ChatStateInput = { revision: 5, ready: true, agentError: null, ownerUid: 7, task }
  let listener: (value: ChatStateInput) => void = () => {}
  const send = vi.fn<ChatBridge['send']>().mockResolvedValue({ taskId: 'task-1' })
  const bridge = {
    state: async () => state,
    onState: (next: typeof listener) => {
      listener = next
      return () => {}
    },
    send,
  } as unknown as ChatBridge
  let chat!: ReturnType<typeof useDesktopChat>
  mount(
    defineComponent(() => {
      chat = useDesktopChat(bridge)
      return () => h('div')
    }),
  )
  await vi.waitFor(() => expect(chat.state.value).not.toBeNull())
  const push = (change: Partial<ChatStateInput>) => {
    state = { ...state, revision: state.revision + 1, ...change }
    listener(state)
  }
  const sent = () => send.mock.calls.map(([message]) => message)
  return { chat, push, send, sent }
}

const file = (name = 'a.pdf', size = 1) => new File([new Uint8Array(size)], name)

beforeEach(() => {
  upload.mockReset().mockResolvedValue({ id: 3, url: 'u', name: 'a.pdf' })
})

test('an older state changes nothing, one of the same revision replaces it', async () => {
  const { chat, push } = await open()
  push({ revision: 4, task: null })
  expect(chat.task.value?.id).toBe('task-1')
  push({ revision: 5, task: taskState({ id: 'task-2' }) })
  expect(chat.task.value?.id).toBe('task-2')
})

test('what was typed before the first message stays with the conversation it opens', async () => {
  const { chat, push } = await open(null)
  chat.draft.value.text = '帮我找岗位'
  push({ task: taskState({ id: chat.draft.value.newTaskId }) })
  expect(chat.draft.value.text).toBe('帮我找岗位')
  push({ task: taskState({ id: 'other' }) })
  expect(chat.draft.value.text).toBe('')
})

test('the same message tried again keeps its id, a changed one does not', async () => {
  const { chat, send, sent } = await open()
  const refusal = "Error invoking remote method 'send': Error: 上一轮正在停止，请稍候再继续"
  send.mockRejectedValueOnce(new Error(refusal)).mockRejectedValueOnce(new Error(refusal))
  chat.draft.value.text = ' 你好 '
  chat.addFiles([file('空.txt', 0)])
  await chat.submit()
  expect(chat.draft.value).toMatchObject({ text: ' 你好 ', error: '上一轮正在停止，请稍候再继续' })
  await chat.submit()
  chat.draft.value.text = '你好啊'
  await chat.submit()
  const [first, second, third] = sent()
  expect(second?.clientMessageId).toBe(first?.clientMessageId)
  expect(third?.clientMessageId).not.toBe(first?.clientMessageId)
  expect(first?.text).toBe('你好')
  expect(upload).toHaveBeenCalledTimes(1)
  expect(chat.draft.value).toMatchObject({ text: '', files: [], error: '' })
})

test('a fixed sentence goes alone and leaves text and files where they are', async () => {
  const { chat, sent } = await open()
  chat.draft.value.text = '写到一半'
  chat.addFiles([file()])
  await chat.sendFixed(manualDoneReply)
  expect(sent()).toMatchObject([{ text: manualDoneReply, attachments: [] }])
  expect(chat.draft.value.text).toBe('写到一半')
  expect(chat.draft.value.files).toHaveLength(1)
})

test('nothing is sent for an account that has left meanwhile', async () => {
  const { chat, push, send } = await open()
  let stored: (value: object) => void = () => {}
  upload.mockReturnValue(new Promise((resolve) => (stored = resolve)))
  chat.draft.value.text = '我的简历'
  chat.addFiles([file()])
  const former = chat.draft.value
  const sending = chat.submit()
  push({ ownerUid: 8 })
  stored({ id: 3, url: '' })
  await sending
  expect(send).not.toHaveBeenCalled()
  expect(former.error).toBe('登录账号已变化，请重新发送')
  expect(chat.draft.value).toMatchObject({ text: '', error: '' })
})

test('files are limited in number and size', async () => {
  const { chat } = await open()
  chat.addFiles([file('big', 10 * 1024 * 1024 + 1), file()])
  expect(chat.draft.value).toMatchObject({ error: '每个附件不能超过 10MB', files: [{}] })
  chat.addFiles(Array.from({ length: 5 }, () => file()))
  expect(chat.draft.value.error).toBe('最多添加 5 个附件')
  expect(chat.draft.value.files).toHaveLength(5)
})

test('a step that its user has reported as done is not asked for again while others go first', () => {
  const todo = { id: 't', kind: 'verification', action: '完成网站验证', createdAt: '' } as const
  const state = taskState({ kind: 'application', status: 'needs_user', todo })
  const task = { ...state, messages: [] }
  expect(waitingHintOf(task)?.reply).toBe(manualDoneReply)
  expect(waitingHintOf({ ...task, status: 'queued' })).toBeNull()
  const pendingSubmission = { kind: 'manual_submit', instructions: '点击提交申请' } as const
  const left = { ...task, pendingSubmission }
  expect(waitingHintOf(left)?.title).toContain('尚未投递成功')
  expect(waitingHintOf({ ...left, status: 'error' })?.title).toContain('中断')
})

test.each([
  ['needs_user', '上传简历', '上传简历'],
  ['needs_user', '点击下一步', manualDoneReply],
  ['needs_user', '补充期望薪资', null],
  ['stopped', null, '继续'],
  ['interrupted', null, '继续'],
  ['error', null, '继续'],
  ['idle', null, '继续'],
] as const)('what the button says for its user: %s, %s', (status, action, reply) => {
  const todo = action && ({ id: 't', kind: 'action', action, createdAt: '' } as const)
  const state = taskState({ kind: 'application', status, todo })
  expect(waitingHintOf({ ...state, messages: [] })?.reply).toBe(reply)
})
