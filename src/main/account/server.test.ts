import { existsSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { newTask } from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import {
  closeRemoteTask,
  createServer,
  createServerCopies,
  createWorkbenchPage,
  ensureRemoteTask,
  mergeAttachments,
  profileText,
  refreshProfile,
  ServerError,
  type StateReport,
} from './index'

const TOKEN = 'secret-login'
const WORKBENCH = 'vandu://workbench/dashboard/jobs'
const digest = 'a'.repeat(64)

const reply = (status: number, body?: object) =>
  new Response(body && JSON.stringify(body), { status })

function serverWith(answer: (url: string, options: RequestInit) => Response | Promise<Response>) {
  const onUpdateRequired = vi.fn<() => void>()
  const server = createServer({
    base: 'https://api.example',
    version: '1.2.3',
    userAgent: () => 'agent',
    token: async () => TOKEN,
    fetch: async (url, options = {}) => answer(url as string, options),
    onUpdateRequired,
  })
  return { server, onUpdateRequired }
}

describe('a refused request tells the reason and its status, never the login', () => {
  test.each([
    [409, { message: '任务已存在' }, '任务已存在'],
    [404, {}, '线上服务版本过旧，暂不能在桌面端投递'],
    [426, {}, '线上服务暂时不可用（426）'],
    [502, undefined, '线上服务暂时不可用（502）'],
    [200, { code: 5, message: '额度不足' }, '额度不足'],
    [200, { code: 0, success: false, message: '额度不足' }, '额度不足'],
    [400, { message: `登录 ${TOKEN} 无效` }, '登录 [token] 无效'],
    [500, { message: 'NullPointerException' }, '线上服务暂时不可用（500）'],
    [500, { message: '长'.repeat(400) }, '长'.repeat(300)],
  ])('%s %o', async (status, body, message) => {
    const { server, onUpdateRequired } = serverWith(() => reply(status, body))
    const error = await server.request('/x').catch((caught: unknown) => caught)
    expect(error).toMatchObject({ message, status })
    expect(onUpdateRequired).toHaveBeenCalledTimes(status === 426 ? 1 : 0)
  })

  test.each([
    ['GET', 2],
    ['POST', 1],
  ])('a %s is sent %i times where the first finds the server out', async (method, times) => {
    const answer = vi
      .fn<() => Response>(() => reply(200, { code: 0, result: 1 }))
      .mockReturnValueOnce(reply(503))
    await serverWith(answer)
      .server.request('/x', { method })
      .catch(() => {})
    expect(answer).toHaveBeenCalledTimes(times)
  })

  test('a network failure does not quote the request', async () => {
    const { server } = serverWith((_url, { headers }) => {
      throw new TypeError(`bad header ${JSON.stringify(headers)}`)
    })
    await expect(server.request('/x')).rejects.toThrow('线上服务暂时无法连接，请稍后重试')
  })
})

function workbenchWith(answer: object | null, url = WORKBENCH) {
  const { page } = createMemoryShell().createView({ partition: 'p' })
  page.answer = () => answer
  const workbench = createWorkbenchPage({ page: () => page, workbenchUrl: WORKBENCH })
  return { page, workbench, load: () => (url ? page.load(url) : undefined) }
}

describe('what the workbench page is answered', () => {
  const long = '长'.repeat(301)
  test.each([
    [null, { unauthenticated: true }],
    [{ status: 401, envelope: null }, { unauthenticated: true }],
    [{ status: 403, envelope: {} }, { refused: true }],
    [{ status: 404, envelope: {} }, { unsupported: true }],
    [{ status: 409, envelope: { message: long } }, { rejected: long.slice(1) }],
    [{ status: 413, envelope: null }, { rejected: '413' }],
    [{ status: 200, envelope: { code: 200, result: 1 } }, { result: 1 }],
  ])('%o', async (answer, expected) => {
    const { workbench, load } = workbenchWith(answer)
    await load()
    expect(await workbench.call({ method: 'GET', route: '/x' })).toEqual(expected)
  })

  test('nothing runs in a page that is not the workbench', async () => {
    const { page, workbench, load } = workbenchWith({}, 'https://workbench/')
    expect(await workbench.read('/x')).toEqual({ unavailable: true })
    await expect(workbench.call({ method: 'GET', route: '/x' })).rejects.toThrow('工作台尚未连接')
    await load()
    await expect(workbench.read('/x')).rejects.toThrow('工作台尚未连接')
    expect(await workbench.token()).toBeNull()
    expect(page.scripts).toEqual([])
  })
})

test('a copy on the server is taken over only when it is this client’s own', async () => {
  const conflict = () => Promise.reject(new ServerError('任务已存在', 409))
  const task = { serverTask: false }
  await expect(ensureRemoteTask(task, conflict, async () => false)).rejects.toThrow('任务已存在')
  expect(task.serverTask).toBe(false)
  expect(await ensureRemoteTask(task, conflict, async () => true)).toBe(true)
  const missing = () => Promise.reject(new ServerError('桌面投递任务不存在', 404))
  expect([await closeRemoteTask(task, missing), task.serverTask]).toEqual([false, false])
  await expect(closeRemoteTask(task, conflict)).rejects.toThrow('任务已存在')
})

test('the server hears of a stop after the start that it ends', async () => {
  const state = emptyState(7)
  const heard: unknown[] = []
  const { server } = serverWith(async (_url, { body }) => {
    const { status } = JSON.parse(body as string) as { status: string }
    // The first request is the slow one.
    if (status === 'RUNNING') await new Promise((resolve) => setTimeout(resolve, 20))
    heard.push(status)
    return reply(200, { code: 0 })
  })
  const { workbench } = workbenchWith(null)
  const copies = createServerCopies({ state, server, workbench, dataRoot: '', publish: () => {} })
  const task = newTask(state, { kind: 'application', serverTask: true })
  await Promise.all([
    copies.report(task, { status: 'RUNNING' }),
    copies.report(task, { status: 'IDLE', stopped: true }),
  ])
  expect(heard).toEqual(['RUNNING', 'IDLE'])
})

test('only a server that has refused a second application hears that it is wanted', async () => {
  const state = emptyState(7)
  const heard: unknown[] = []
  const { server } = serverWith(async (_url, { body }) => {
    heard.push((JSON.parse(body as string) as { again?: true }).again)
    return heard.length > 1 ? reply(200, { code: 0 }) : reply(409, { code: 'ALREADY_APPLYING' })
  })
  const { workbench } = workbenchWith(null)
  const copies = createServerCopies({ state, server, workbench, dataRoot: '', publish: () => {} })
  const task = newTask(state, { kind: 'application', profileId: 3 })
  await copies.ensureServerTask(task, { again: true })
  expect([heard, task.serverTask]).toEqual([[undefined, true], true])
})

test('a server that doesn’t know a card, or what a to-do asks for, hears of the to-do', async () => {
  const state = emptyState(7)
  const heard: unknown[] = []
  const { server } = serverWith(async (_url, { body }) => {
    const news = JSON.parse(body as string) as StateReport
    heard.push(news)
    return news.submissionConfirmation || news.attention?.asks
      ? reply(422, {})
      : reply(200, { code: 0 })
  })
  const { workbench } = workbenchWith(null)
  const copies = createServerCopies({ state, server, workbench, dataRoot: '', publish: () => {} })
  const task = newTask(state, { kind: 'application', serverTask: true })
  const [id, createdAt] = [task.id, '2026-01-01T00:00:00Z']
  const attention = { id, kind: 'action', action: '核对官网是否已收到申请', createdAt } as const
  const card = { id, summary: '', status: 'pending' } as const
  const asking = { ...card, operation: 'received' } as const
  await copies.report(task, { attention, submissionConfirmation: asking })
  expect(heard.at(-1)).toEqual({ attention, submissionConfirmation: null })
  await copies.report(task, { attention: { ...attention, asks: 'login' } })
  expect(heard.at(-1)).toEqual({ attention })
  // Nobody is to send what the server has not let them ask about.
  await expect(copies.report(task, { attention, submissionConfirmation: card })).rejects.toThrow()
})

test('what the server can’t be told is told first when it answers again', async () => {
  const state = emptyState(7)
  const heard: unknown[] = []
  let isThere = false
  const { server } = serverWith(async (url, { body }) => {
    if (!isThere) throw new TypeError('fetch failed')
    const { status } = JSON.parse((body as string | null) ?? '{}') as { status?: string }
    heard.push(status ?? url.split('/').at(-1))
    return status === 'QUEUED' ? reply(409, { message: '任务已结束' }) : reply(200, { code: 0 })
  })
  const { workbench } = workbenchWith(null)
  const copies = createServerCopies({ state, server, workbench, dataRoot: '', publish: () => {} })
  const task = newTask(state, { kind: 'application', serverTask: true })
  await copies.tell(task, { status: 'QUEUED' })
  await copies.tell(task, { status: 'IDLE', error: '连接中断' })
  await copies.reportSuccess(task, '', '')
  // Its caller has learned of the failure, and acts by it.
  await expect(copies.report(task, { status: 'RUNNING' })).rejects.toThrow('暂时无法连接')
  await copies.tellAgain()
  isThere = true
  // Also after the client was closed meanwhile.
  const again = newTask(state, JSON.parse(JSON.stringify(task)) as object)
  await copies.tellAgain()
  expect([heard, again.untold]).toEqual([['QUEUED', 'IDLE', 'succeeded'], []])
  await copies.tell(again, { status: 'IDLE' })
  expect(heard.at(-1)).toBe('IDLE')

  // Another account's server would only refuse it.
  const [account, heardBefore] = [state.metadata, heard.length]
  state.metadata = emptyState(8).metadata
  await copies.tell(again, { status: 'IDLE' })
  await copies.tellAgain()
  expect([heard.length, again.untold.length]).toEqual([heardBefore, 1])
  state.metadata = account
  await copies.tellAgain()
  expect([heard.length, again.untold.length]).toEqual([heardBefore + 1, 0])
})

test('a file is there once, in its first place and its last version', () => {
  const file = (id: number, name: string, ossPath?: string) => ({
    id,
    name,
    ossPath,
    localPath: name,
  })
  const merged = mergeAttachments([file(1, 'old', '/cv.pdf'), file(2, 'photo')], undefined, [
    file(9, 'new', 'https://files.example/cv.pdf'),
    file(2, 'photo 2'),
  ])
  expect(merged.map(({ name }) => name)).toEqual(['new', 'photo 2'])
})

test('what its user corrects in the profile reaches the next run of an application', async () => {
  const state = emptyState(7)
  const task = newTask(state, { kind: 'application', profileId: 3, profile: '{}' })
  task.pending = [{ text: '继续', messageId: null, profile: '{}' }]
  let form: object | undefined = { phone: '13900000000' }
  const server = { request: async () => (form ? { form } : null) }
  await refreshProfile({ state, server }, task)
  const known = profileText(form)
  expect([task.profile, task.pending[0]?.profile]).toEqual([known, known])
  form = undefined
  await refreshProfile({ state, server }, task)
  expect(task.profile).toBe(known)
})

describe('the files of an application', () => {
  let dataRoot: string
  beforeEach(() => {
    dataRoot = mkdtempSync(join(tmpdir(), 'assets-'))
  })
  afterEach(() => rmSync(dataRoot, { recursive: true }))

  async function prepare(entry: object, onDownload = () => {}) {
    const state = emptyState(7)
    const task = newTask(state, { kind: 'application', serverTask: true })
    const path = `/desktop-agent/applications/${task.id}/assets/${digest}`
    const manifest = { attachments: [{ id: 1, name: 'cv.pdf', downloadPath: path, ...entry }] }
    const { workbench, load } = workbenchWith({
      status: 200,
      envelope: { code: 0, result: manifest },
    })
    await load()
    const { server } = serverWith(() => {
      onDownload()
      return new Response('resume')
    })
    const copies = createServerCopies({ state, server, workbench, dataRoot, publish: () => {} })
    return { state, task, outcome: copies.ensureApplicationReady(task) }
  }

  test('lie in the task’s own folder, for their owner only', async () => {
    const { task, outcome } = await prepare({ name: 'C:\\Users\\me\\简历.pdf' })
    await outcome
    const localPath = task.profileAttachments?.[0]?.localPath ?? ''
    expect(localPath).toBe(join(dataRoot, 'attachments', task.id, digest, '简历.pdf'))
    expect([readFileSync(localPath, 'utf8'), statSync(localPath).mode & 0o777]).toEqual([
      'resume',
      0o600,
    ])
  })

  test.each([
    [{ name: '..' }],
    [{ name: 'a\n' }],
    [{ downloadPath: `/desktop-agent/applications/other/assets/${digest}` }],
    [{ downloadPath: 'https://elsewhere.example/' }],
  ])('%o is refused as a whole', async (entry) => {
    const { task, outcome } = await prepare(entry)
    await expect(outcome).rejects.toThrow('任务附件清单无效')
    expect([task.assetsPrepared, existsSync(join(dataRoot, 'attachments'))]).toEqual([
      undefined,
      false,
    ])
  })

  test('do not reach another account that signs in meanwhile', async () => {
    const prepared = prepare({}, () => void prepared.then(({ state }) => signIn(state, 8)))
    const { task, outcome } = await prepared
    await expect(outcome).rejects.toThrow('登录账户已经变化')
    expect(task.assetsPrepared).toBeUndefined()
  })
})
