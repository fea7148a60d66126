import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { ApplicationTask } from '@/web/model/applications/task'
import { taskRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import { mayHaveStarted } from './start-outcome'
import { followCurrentProfile, launchApplicationTask, useTasksStore } from './tasks-store'

const ask = vi.hoisted(() => vi.fn<(message: string, options: object) => Promise<boolean | null>>())
vi.mock('@/web/core/dialogs/open-confirm-dialog', () => ({ openConfirmDialog: ask }))

const url = 'https://careers.qinghe.example/apply'
const info = vi.spyOn(toast, 'info')
let sent: SentRequest[]
let reply: () => Response | Promise<Response>

beforeEach(() => {
  localStorage.clear()
  info.mockClear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  followCurrentProfile(() => 4)
  sent = []
  reply = () => answered(taskRecord({ id: 'new', status: 'QUEUED', queueReason: 'busy' }))
  fakeNetwork((request) => {
    sent.push(request)
    return reply()
  })
})
afterEach(() => void vi.unstubAllGlobals())

it('starts in the cloud outside the desktop client and tells who waits why', async () => {
  const recommendation = { runId: 'r', jobId: 3, position: 0, order: 'match' } as const
  const launched = await launchApplicationTask({ url, recommendation })
  expect(launched).toEqual({ id: 'new', mode: 'cloud', reason: '当前部署尚未接入本机通道' })
  expect(sent[0]!.body).toEqual({ url, profileId: 4, recommendation })
  expect(useTasksStore().tasks.map(({ id }) => id)).toEqual(['new'])
  expect(info).toHaveBeenCalledTimes(1)

  await launchApplicationTask({ url, profileId: null, background: true })
  expect(sent[1]!.body).toEqual({ url })
  expect(useTasksStore().tasks).toHaveLength(1)
  expect(info).toHaveBeenCalledTimes(1)
})

it('starts in the client where that is set, and never in the cloud after a refusal there', async () => {
  const startApplication = vi.fn<(input: object) => Promise<object>>()
  startApplication.mockResolvedValueOnce({ taskId: 'here' })
  vi.stubGlobal('vanduDesktop', { executionMode: async () => 'desktop', startApplication })
  expect(await launchApplicationTask({ url })).toEqual({ id: 'here', mode: 'desktop' })
  expect(startApplication).toHaveBeenCalledWith({ url, profileId: 4, autoStart: true })

  const refusal = "Error invoking remote method 'workbench': Error: 助手正在启动"
  startApplication.mockRejectedValueOnce(new Error(refusal))
  const failure = await launchApplicationTask({ url }).catch((error: unknown) => error)
  expect(failure).toEqual(new Error('助手正在启动'))
  expect(mayHaveStarted(failure)).toBe(false)
  expect(sent).toEqual([])
})

it.each([
  ['an answer without a task', () => answered(null), true],
  ['a gateway that gave up', () => refused(502), true],
  ['no answer', () => Promise.reject(new TypeError('Failed to fetch')), true],
  ['a refusal', () => Response.json({ code: 4001, message: '额度不足' }), false],
  ['a refusal with an error status', () => refused(409), false],
])('knows whether a task may exist after %s', async (_, answer, expected) => {
  vi.spyOn(console, 'error').mockReturnValue()
  reply = answer
  const failure = await launchApplicationTask({ url }).catch((error: unknown) => error)
  expect(mayHaveStarted(failure)).toBe(expected)
})

it('finds the task whose start was not answered, in place of a second one', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const started = taskRecord({ id: 'new', url, status: 'QUEUED' })
  const list = { items: [started], total: 1, page: 1, pageSize: 100, totalPages: 1 }
  reply = () =>
    sent.at(-1)!.method === 'POST' ? Promise.reject(new TypeError('lost')) : answered(list)
  expect(await useTasksStore().createTask(url)).toMatchObject({ id: 'new' })
  expect(await launchApplicationTask({ url })).toMatchObject({ id: 'new' })
})

it('applies a second time to the same job only when told so', async () => {
  reply = () => refused(409, { code: 'ALREADY_APPLYING', message: '「青禾」已有进行中的投递' })
  const answers: (boolean | null)[] = [false, null, true]
  ask.mockImplementation(async () => answers.shift() ?? null)
  const launch = () => launchApplicationTask({ url }).catch((error: unknown) => error)
  expect(await launch()).toMatchObject({ kind: 'cancelled' })
  expect(await launch()).toMatchObject({ kind: 'cancelled' })
  expect(sent).toHaveLength(2)
  await launch()
  expect(sent.slice(2).map(({ body }) => body)).toEqual([
    { url, profileId: 4 },
    { url, profileId: 4, again: true },
  ])
  expect(ask).toHaveBeenCalledWith(
    expect.any(String),
    expect.objectContaining({ title: '「青禾」已有进行中的投递' }),
  )
})

it.each([
  ['yes', true, ['a', 'b'], 0],
  ['no', false, ['a'], 0],
  ['neither', null, ['a'], 1],
])('asks once about all of a batch that was applied to before: %s', async (_, say, made, left) => {
  const [rejected, code] = ['「青禾」已经投递过', 'ALREADY_APPLYING']
  ask.mockReset().mockResolvedValue(say)
  reply = () =>
    JSON.stringify(sent.at(-1)!.body).includes('again')
      ? answered({ tasks: [taskRecord({ id: 'b' })], rejected: [], blocked: [] })
      : answered({
          tasks: [taskRecord({ id: 'a' })],
          rejected: [{ url, reason: rejected, code }],
          blocked: [],
        })
  const result = await useTasksStore().batchCreateTasks(['https://other.example/', url])
  expect(result?.tasks.map(({ id }) => id)).toEqual(made)
  expect(result?.rejected).toHaveLength(left)
  expect(ask).toHaveBeenCalledOnce()
})

it('asks before the client applies once more to what was sent', async () => {
  const startApplication = vi.fn<(input: object) => Promise<object>>()
  startApplication.mockResolvedValue({ taskId: 'here' })
  vi.stubGlobal('vanduDesktop', { executionMode: async () => 'desktop', startApplication })
  const known = taskRecord({ id: 'sent', url, status: 'SUCCEEDED' })
  useTasksStore().handleTaskUpdate(ApplicationTask.parse(known))
  ask.mockReset().mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await expect(launchApplicationTask({ url })).rejects.toMatchObject({ kind: 'cancelled' })
  expect(startApplication).not.toHaveBeenCalled()
  await launchApplicationTask({ url })
  expect(startApplication).toHaveBeenCalledWith(expect.objectContaining({ again: true }))
})

it('offers to begin here what another computer has under way', async () => {
  const startApplication = vi.fn<(input: object) => Promise<object>>()
  const refusal = new Error('「青禾」已有进行中的投递，请到“AI自动网申”查看')
  startApplication.mockRejectedValueOnce(refusal).mockResolvedValueOnce({ taskId: 'here' })
  vi.stubGlobal('vanduDesktop', { executionMode: async () => 'desktop', startApplication })
  const known = { id: 'there', url, company: '青禾', jobPosition: null, status: 'IDLE' } as const
  const there = taskRecord({ ...known, browserProvider: 'desktop' })
  useTasksStore().handleTaskUpdate(ApplicationTask.parse(there))
  ask.mockReset().mockResolvedValueOnce(true)
  expect(await launchApplicationTask({ url })).toMatchObject({ id: 'here' })
  const title = '「青禾」已有进行中的投递，在另一台电脑的岚舟 App 里'
  expect(ask).toHaveBeenCalledWith(expect.any(String), expect.objectContaining({ title }))
  expect(startApplication).toHaveBeenLastCalledWith(expect.objectContaining({ again: true }))
})

it.each([
  ['local', '当前部署尚未接入本机通道', 0],
  ['cloud', { id: 'new', mode: 'cloud' }, 1],
])('follows the stored choice %s', async (preference, expected, requests) => {
  localStorage.setItem('vandu-browser-execution', preference)
  const outcome = await launchApplicationTask({ url }).catch((error: Error) => error.message)
  expect(outcome).toEqual(expected)
  expect(sent).toHaveLength(requests)
})
