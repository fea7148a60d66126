import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createLocalServer, type LocalServer } from '@/platform/server'
import { createMemoryShell, type MemoryPage } from '@/platform/shell/memory'
import { buildWorker } from '@/src/agent-worker/testing'
import { partitionName } from '@/src/main/tabs'
import { newTask } from '@/src/main/tasks'
import { inPageScripts } from '@/tools/in-page-scripts.mjs'
import { ChatState } from '@/web/model/client/desktop-state'
import { startClient } from './start'
import { bootIn } from './testing'
import { workbenchManifest } from './workbench/manifest'

const WITHIN = { interval: 20 }

let program: Awaited<ReturnType<typeof buildWorker>>
let server: LocalServer
let api: string
let root: string
/** What the workbench page keeps under `token`. */
let login: string | null
const logins: string[] = []
let ended: (() => Promise<void>)[] = []
const printed = vi.spyOn(console, 'error').mockImplementation(() => {})

function signIn(uid: number) {
  login = server.accounts.signIn(uid)
  logins.push(login)
}

beforeAll(async () => {
  program = await buildWorker(inPageScripts)
}, 60_000)
afterAll(() => program.remove())

beforeEach(async () => {
  server = createLocalServer()
  api = await server.listen()
  signIn(60001)
  root = mkdtempSync(join(tmpdir(), 'client-'))
  const web = join(root, 'dist/web')
  mkdirSync(web, { recursive: true })
  writeFileSync(join(web, 'index.html'), 'workbench')
  writeFileSync(join(web, 'manifest.json'), JSON.stringify(await workbenchManifest(web)))
  const worker = join(root, 'dist/programs/agent-worker')
  mkdirSync(worker, { recursive: true })
  const note = `require('fs').writeFileSync(${JSON.stringify(join(root, 'pid'))}, String(process.pid))`
  writeFileSync(join(worker, 'main.js'), `${note}\nimport(${JSON.stringify(program.path)})`)
  cpSync('src/pages/public/demo.html', join(root, 'demo.html'))
})

afterEach(async () => {
  for (const end of ended.splice(0)) await end()
  const written = readdirSync(join(root, 'data'), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8'))
  const everything = [...written, JSON.stringify(printed.mock.calls)].join('\n')
  for (const token of logins.splice(0)) {
    if (everything.includes(token)) throw new Error('The login has left the client')
  }
  await server.close()
  rmSync(root, { recursive: true })
})

/** The workbench page runs what it is told with the login it has, as a browser would. */
function runInWorkbench(script: string): unknown {
  const storage = { getItem: (key: string) => (key === 'token' ? login : 'device') }
  const relay = (path: string, options: RequestInit) => fetch(`${api}${path}`, options)
  // oxlint-disable-next-line typescript/no-implied-eval -- the client's scripts travel as text
  return new Function('localStorage', 'fetch', `return ${script}`)(storage, relay)
}

async function open() {
  const shell = createMemoryShell({ version: '1.2.3' })
  const client = startClient(bootIn(root, shell), { VANDU_DESKTOP_API_BASE: api })
  const end = async () => {
    shell.app.quit()
    await vi.waitFor(() => expect(shell.app.exitStatus).toBe(0), WITHIN)
  }
  ended.push(end)
  await vi.waitFor(() => expect(shell.views[1]?.page.url).toMatch('/desktop-chat'), WITHIN)
  const [workbench, chat] = shell.views.map(({ page }) => page) as [MemoryPage, MemoryPage]
  workbench.answer = runInWorkbench
  await client.account.refreshAccount()
  await vi.waitFor(() => expect(client.agent.isReady()).toBe(true), WITHIN)

  const state = async () => ChatState.parse(await chat.call('state'))
  const send = async (text: string, given: object = {}) => {
    const { task, ownerUid } = await state()
    const message = { clientMessageId: crypto.randomUUID(), ownerUid, text, ...given }
    await chat.call('send', { taskId: task?.id, newTaskId: crypto.randomUUID(), ...message })
  }
  /** Every text of the shown conversation. */
  const texts = async () =>
    (await state()).task?.messages.flatMap(({ content }) =>
      content.type === 'text' ? [content.text] : [],
    ) ?? []
  const shows = (check: (state: ChatState) => unknown) =>
    vi.waitFor(async () => expect(check(await state())).toBeTruthy(), WITHIN)
  return { shell, client, chat, end, state, send, texts, shows }
}

test('an answer streams in, and the conversation is there after a restart', async () => {
  const first = await open()
  const streamed: string[] = []
  first.chat.push = (_name, value) => {
    const text = ChatState.parse(value).task?.streaming?.text
    if (text) streamed.push(text)
  }
  await first.send('你好')
  await first.shows(({ task }) => task?.status === 'idle')
  const [asked, answer = '', ...more] = await first.texts()
  expect([asked, more]).toEqual(['你好', []])
  expect(answer).toMatch('岚舟求职助手')
  expect(streamed.length).toBeGreaterThan(2)
  expect(answer.startsWith(streamed[0]!)).toBe(true)
  await first.end()

  const second = await open()
  expect(await second.texts()).toEqual(['你好', answer])
})

test('a stopped answer keeps what was written, and the next question finds its answer', async () => {
  const { chat, send, shows, state, texts } = await open()
  await send('面试怎么准备')
  await shows(({ task }) => task?.streaming?.text)
  const { id } = (await state()).task!
  await chat.call('stop', id)
  await shows(({ task }) => task?.status === 'stopped' && !task.stopping)
  const [, partial = ''] = await texts()
  expect(partial).toMatch(/^可以按/)

  await send('帮我找岗位')
  let callId = ''
  await shows(({ task }) => {
    const content = task?.messages.at(-1)?.content
    if (content?.type === 'tool_call') ({ callId } = content)
    return callId
  })
  const answers = [{ id: 'direction', selected: ['前端'] }]
  await chat.call('answerQuestion', id, { callId, answers, text: '前端' })
  await shows(({ task }) => task?.status === 'idle')
  expect((await texts()).slice(0, 3)).toEqual(['面试怎么准备', partial, '帮我找岗位'])
})

test('what is said during a run joins it', async () => {
  const { client, send, shows, texts } = await open()
  const run = vi.spyOn(client.leases, 'acquire')
  await send('帮我找岗位')
  await shows(({ task }) => task?.messages.some(({ type }) => type === 'tool_call'))
  await send('只看上海的')
  await shows(({ task }) => task?.status === 'idle')
  expect(run).toHaveBeenCalledTimes(1)
  expect(await texts()).toContain('只看上海的')
})

/** An application whose agent waits for its model as long as the test needs. */
async function openApplication({ client }: Awaited<ReturnType<typeof open>>, url: string) {
  const { taskId } = await client.tabs.createTab(url)
  const path = `/desktop-agent/applications/${taskId}/llm/*`
  server.switches.next({ path, delayMs: 20_000, times: 9 })
  await client.prompt('请填写', { taskId })
  return client.state.tasks.get(taskId)!
}

test('applications run as many at a time as the user allows, one on each site', async () => {
  const opened = await open()
  const { client, send, shows } = opened
  client.state.preferences.maxConcurrent = 2
  const [a, b] = [
    await openApplication(opened, 'https://a.example/'),
    await openApplication(opened, 'https://b.example/'),
  ]
  await vi.waitFor(() => expect([a.status, b.status]).toEqual(['running', 'running']), WITHIN)
  const c = await openApplication(opened, 'https://c.example/')
  const statuses = () => [a, b, c].map(({ status }) => status)
  expect(statuses()).toEqual(['running', 'running', 'queued'])
  expect(server.store.tasks.find(a.id)).toMatchObject({ status: 'RUNNING' })
  expect(a.runProfile?.attachments[0]).toMatchObject({ localPath: expect.any(String) })

  client.control.newConversation()
  await send('你好')
  await shows(({ task }) => task?.messages.length === 2)
  expect(statuses()).toEqual(['running', 'running', 'queued'])

  await client.control.stopTask(b.id)
  await vi.waitFor(() => expect(statuses()).toEqual(['running', 'stopped', 'running']), WITHIN)

  // The workbench must not tell the user to answer an agent that waits for another.
  await client.prompt('继续', { taskId: b.id })
  const onServer = () => server.store.tasks.find(b.id)?.status
  await vi.waitFor(() => expect(onServer()).toBe('QUEUED'), WITHIN)
  const { view } = client.state.tabs.get(b.activeTabId!)!
  const page = opened.shell.views.find((one) => one === view)?.page
  page?.emit('loadFailed', { code: -105, description: 'ERR_NAME', mainFrame: true })
  await vi.waitFor(() => expect(onServer()).toBe('IDLE'), WITHIN)

  client.state.preferences.maxConcurrent = 5
  const sameSite = await openApplication(opened, 'https://a.example/other')
  expect(sameSite).toMatchObject({ status: 'queued', trace: '' })
  await client.control.endTask(a.id)
  await vi.waitFor(() => expect(sameSite.status).toBe('running'), WITHIN)
  await vi.waitFor(() => expect(server.store.tasks.find(a.id)?.status).toBe('CLOSED'), WITHIN)
})

test('what the user tells an application is on the server too, whatever comes with it', async () => {
  const opened = await open()
  const task = await openApplication(opened, 'https://a.example/')
  await vi.waitFor(() => expect(task.status).toBe('running'), WITHIN)
  const [material] = server.store.materials.all()
  const attachments = [{ id: material!.id, data: 'YQ==', url: 'http://127.0.0.1/cv.pdf' }]
  await opened.client.prompt('换成这份简历', { taskId: task.id, attachments })
  expect(task.pending).toMatchObject([{ newAttachments: [{ name: material?.name }] }])
  const told = () => server.store.taskMessages.under(task.id).map(({ content }) => content)
  await vi.waitFor(() => expect(told()).toMatchObject([{ text: '换成这份简历' }]), WITHIN)
})

test('another account stops the runs of the first one and sees only its own tasks', async () => {
  const opened = await open()
  const { client, shell } = opened
  const first = await openApplication(opened, 'https://a.example/')
  await vi.waitFor(() => expect(first.status).toBe('running'), WITHIN)
  const { uid } = server.accounts.add()
  signIn(uid)
  const own = newTask(client.state, { kind: 'conversation', ownerUid: uid })
  await client.account.refreshAccount()
  expect(first).toMatchObject({ status: 'interrupted', epoch: null })
  expect(await shell.windows[0]!.page.call('state', null)).toMatchObject({
    tasks: [{ id: own.id }],
    tabs: [],
  })
  await expect(client.prompt('继续', { taskId: first.id })).rejects.toThrow(
    '对话不存在或账号已变化',
  )
})

test('what a login leaves on this computer goes when its account is deleted on another one', async () => {
  const { client, shell } = await open()
  const sites = shell.partition(partitionName({ ownerUid: 60001 })).cookies
  const url = 'https://a.example/'
  await sites.set({ url, name: 'sid', value: 'secret' })
  const own = newTask(client.state, { kind: 'conversation', ownerUid: 60001 })
  const ends: [(uid: number) => void, number][] = [
    [(uid) => server.accounts.signOut(uid), 1],
    [(uid) => server.accounts.remove(uid), 0],
  ]
  for (const [end, left] of ends) {
    signIn(60001)
    await client.account.followAccount()
    end(60001)
    // The page has found out first.
    login = null
    await client.account.followAccount()
    expect(await sites.list({ url })).toHaveLength(left)
    expect(client.state.tasks.has(own.id)).toBe(left > 0)
  }
})

test('an agent that dies leaves every message, hands the page back and is started anew', async () => {
  const { client, send, shows, texts, state } = await open()
  await send('面试怎么准备')
  await shows(({ task }) => task?.streaming?.text)
  process.kill(Number(readFileSync(join(root, 'pid'), 'utf8')), 'SIGKILL')
  await shows(({ task }) => task?.status === 'error')
  expect(await texts()).toEqual(['面试怎么准备', expect.stringMatching(/^可以按/)])
  expect((await state()).task).toMatchObject({ status: 'error', inFlight: false })
  expect([...client.state.tasks.values()]).toMatchObject([{ browserMode: 'human', trace: '' }])
  await shows(({ ready }) => ready)
  await client.prompt('继续')
})
