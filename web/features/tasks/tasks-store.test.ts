import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import type { ApplicationTaskInput } from '@/web/model/applications/task'
import { TaskMessage } from '@/web/model/applications/task-message'
import { applicationTask, taskRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import { followCurrentProfile, useTasksStore } from './tasks-store'

const AT = '2026-01-01T00:00:00Z'
const record = (id: string, more: Partial<ApplicationTaskInput> = {}) =>
  taskRecord({ id, profileId: 1, ...more })
const task = (id: string, more: Partial<ApplicationTaskInput> = {}) =>
  applicationTask(record(id, more))

const sent: { request: SentRequest; answer: (response: Response) => void }[] = []
async function answer(result: unknown): Promise<SentRequest> {
  await vi.waitFor(() => expect(sent.length).toBeGreaterThan(0))
  const next = sent.shift()!
  next.answer(answered(result))
  await new Promise((done) => setTimeout(done))
  return next.request
}
const page = (items: ApplicationTaskInput[], number = 1, totalPages = 1) =>
  answer({ items, total: items.length, page: number, pageSize: 500, totalPages })

function open() {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  return useTasksStore()
}

beforeEach(() => {
  localStorage.clear()
  sent.length = 0
  followCurrentProfile(() => 1)
  fakeNetwork((request) => new Promise((resolve) => sent.push({ request, answer: resolve })))
})

it('keeps what happens while the list loads', async () => {
  const store = open()
  const both = Promise.all([store.loadTasks(), store.loadTasks()])
  await page([record('old'), record('gone', { status: 'QUEUED' })], 1, 2)
  store.handleTaskUpdate(task('old', { status: 'IDLE' }))
  store.handleTaskUpdate(task('new'))
  store.updateTask({ id: 'unheard-of', company: 'x' })
  await page([record('last')], 2, 2)
  await both
  expect(sent).toHaveLength(0)
  expect(store.tasks.map(({ id, status }) => `${id} ${status}`)).toEqual([
    'new RUNNING',
    'old IDLE',
    'gone QUEUED',
    'last RUNNING',
  ])
  expect(store.todoTasks).toHaveLength(1)
})

it('loads a list that could not be read again once something is heard of the server', async () => {
  const store = open()
  const failing = store.loadTasks()
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  sent.shift()!.answer(refused(403))
  await failing
  expect(store.loadError).toBe(true)
  store.handleTaskUpdate(task('new'))
  expect(store.loadingTasks).toBe(false)
  const later = Date.now() + 6000
  vi.spyOn(Date, 'now').mockReturnValueOnce(later)
  store.handleTaskUpdate(task('new'))
  await page([record('new'), record('missed')])
  await vi.waitFor(() => expect(store.tasks).toHaveLength(2))
  expect(store.loadError).toBe(false)
})

it('shows nothing of one login under the next', async () => {
  const store = open()
  store.handleTaskUpdate(task('mine'))
  const late = store.loadTasks()
  useUserStore().setToken('other')
  expect(store.tasks).toEqual([])
  await page([record('mine')])
  await late
  expect(store.tasks).toEqual([])
  useUserStore().clearSession()
  expect(store.handleTaskUpdate(task('late'))).toBeNull()
})

it('lists the current profile only, yet every to-do', () => {
  const store = open()
  store.handleTaskUpdate(task('a', { status: 'IDLE' }))
  store.handleTaskUpdate(task('b', { status: 'IDLE', profileId: 2 }))
  expect(store.allTasks.map(({ id }) => id)).toEqual(['a'])
  expect(store.tabCounts).toMatchObject({ all: 1, needs_action: 1, closed: 0 })
  followCurrentProfile(() => null)
  expect(store.allTasks).toEqual([])
  expect(store.todoTasks).toHaveLength(2)
})

it('puts a finished text in the place of its draft', () => {
  const store = open()
  store.handleTaskUpdate(task('a'))
  store.setActiveTask('a', task('a'))
  const delta = { taskId: 'a', turn: 1, step: 1, reasoning: '', createdAt: new Date(AT) }
  const stream = (attemptId: string, text: string) =>
    store.handleTaskMessageDelta({ ...delta, attemptId, text, done: false })
  stream('first', '你')
  stream('second', '你')
  stream('second', '好')
  expect(store.activeTaskDraft?.text).toBe('你好')

  const message = { id: 'm', taskId: 'a', turn: 1, seq: 1, role: 'assistant', type: 'text' }
  const content = { type: 'text', text: '你好，\n 我来填写' }
  store.handleTaskMessage(TaskMessage.parse({ ...message, content, createdAt: AT }))
  expect(store.activeTaskDraft).toBeNull()
  expect(store.tasks[0]!.lastMessagePreview).toBe('你好， 我来填写')
})

it('shows a task from the click on and takes it away when the server refuses', async () => {
  const store = open()
  store.switchTab('completed')
  const creating = store.createTask('https://a.example/job')
  await vi.waitFor(() => expect(store.allTasks.map(({ status }) => status)).toEqual(['CREATING']))
  expect(store.activeTab).toBe('all')
  const showError = vi.spyOn(toast, 'error')
  vi.spyOn(console, 'error').mockReturnValueOnce()
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  sent.shift()!.answer(Response.json({ code: 4001, message: '任务数量已达上限' }))
  expect(await creating).toBeUndefined()
  expect(store.allTasks).toEqual([])
  expect(showError).toHaveBeenCalledWith('任务数量已达上限')
})
