import { mkdtempSync, readdirSync, readFileSync, rmSync, appendFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { gunzipSync } from 'node:zlib'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { createLocalServer, type LocalServer } from '@/platform/server'
import { makeProfileRecord } from '@/platform/server/profiles/samples'
import { inPageScripts } from '@/tools/in-page-scripts.mjs'
import type { AgentCommand } from '@/web/model/agents/agent-commands'
import { buildWorker, makeRun, startWorker, type CarryOut, type WorkerProcess } from './testing'
import { openTestPage, type TestPage } from './testing-page'

// Every case starts a process, on machines that may be busy.

let program: Awaited<ReturnType<typeof buildWorker>>
let server: LocalServer
let address: string
let token: string
let home: string
let worker: WorkerProcess
let page: TestPage

beforeAll(async () => {
  ;[program, page] = await Promise.all([buildWorker(inPageScripts), openTestPage()])
}, 60_000)
afterAll(async () => {
  program.remove()
  await page.end()
}, 20_000)

beforeEach(async () => {
  server = createLocalServer()
  address = await server.listen()
  token = server.accounts.signIn(60001)
  home = mkdtempSync(join(tmpdir(), 'agent-'))
})

afterEach(async () => {
  await worker.end()
  const written = readdirSync(home, { recursive: true, encoding: 'utf8' })
    .filter((name) => /json/.test(name))
    .map((name) => readFileSync(join(home, name), 'utf8'))
  const told = [JSON.stringify(worker.heard), worker.printed(), ...written].join('\n')
  if (told.includes(token)) throw new Error('The login has left the worker')
  await server.close()
  rmSync(home, { recursive: true })
})

/** Leaves the agent waiting for its page. */
const noAnswer = () => {}

const start = async (carryOut: CarryOut = noAnswer, env: Record<string, string> = {}) => {
  worker = await startWorker(program.path, { VANDU_DESKTOP_AGENT_HOME: home, ...env }, carryOut)
  return worker
}

const ASSISTANT = '/desktop-agent/assistant/llm'
const modelAt = (path = ASSISTANT) => ({
  provider: 'local',
  model: 'scripted',
  baseURL: `${address}/api${path}`,
  token,
})
const chat = (text: string, epoch = 'first') => makeRun({ text, epoch, model: modelAt() })

/** As the main process does it: through the server, with the user's login. */
async function callTool({ name, args }: AgentCommand) {
  const response = await fetch(`${address}/api/desktop-agent/tools/${String(name)}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(args),
  })
  return { result: ((await response.json()) as { result: unknown }).result }
}

async function application(text: string, known = {}) {
  const [profile] = server.store.profiles.all()
  const task = server.tasks.add({ uid: 60001, profileId: profile?.id, status: 'IDLE' })
  return makeRun({
    kind: 'application',
    taskId: task.id,
    text,
    title: '示例公司 · 前端开发',
    url: 'https://jobs.example/apply',
    profile: JSON.stringify(makeProfileRecord(), null, 2),
    profileId: 1,
    model: modelAt(`/desktop-agent/applications/${task.id}/llm`),
    ...known,
  })
}

test('an answer streams in and ends the turn', async () => {
  const { send, hear, all, heard } = await start()
  send(chat('你好'))
  const { text, endReason } = await hear('result')

  expect(endReason).toBe('completed')
  expect(text).toMatch(/^你好！我是岚舟求职助手/)
  const pieces = all('chat-delta').flatMap(({ delta }) => (delta.done ? [] : delta.text))
  expect(pieces.length).toBeGreaterThan(3)
  expect(pieces.join('')).toBe(text)
  // The main process takes the finished message first, then the end of its stream.
  expect(heard.slice(-3).map(({ type }) => type)).toEqual(['chat-message', 'chat-delta', 'result'])
})

test('a stop in mid-stream ends it at once, and the next turn works', async () => {
  const { send, hear, all } = await start()
  send(chat('面试怎么准备'))
  await hear('chat-delta')
  send({ type: 'stop', taskId: 'task' })
  await hear('stopped')
  const sofar = all('chat-delta').length
  await wait(300)
  expect(all('chat-delta')).toHaveLength(sofar)
  expect(all('result')).toMatchObject([{ endReason: 'stopped' }])

  send(chat('谢谢', 'second'))
  await hear('result', ({ epoch, endReason }) => epoch === 'second' && endReason === 'completed')
})

test('a stop without a turn is answered too', async () => {
  const { send, hear } = await start()
  send({ type: 'stop', taskId: 'idle' })
  expect(await hear('stopped')).toMatchObject({ taskId: 'idle' })
})

test('a command that is answered only after the stop changes nothing', async () => {
  const { send, hear, heard } = await start()
  send(await application('继续'))
  const { id, taskId } = await hear(
    'browser-request',
    ({ command }) => command.action === 'cdp_connect',
  )
  send({ type: 'stop', taskId })
  await hear('stopped')
  const doings = () => heard.filter(({ type }) => type !== 'agent-telemetry')
  const sofar = doings().length
  send({ type: 'browser-result', id, result: { endpoint: page.endpoint } })
  await wait(200)
  expect(doings()).toHaveLength(sofar)
})

test('a question waits for its answer and the turn goes on with it', async () => {
  const { send, hear } = await start(callTool)
  send(chat('帮我找岗位'))
  const asked = await hear('chat-message', ({ message }) => message.content.type === 'tool_call')
  const { content } = asked.message
  if (content.type !== 'tool_call') throw new Error('no question')

  const answers = [{ id: 'direction', selected: ['前端'] }]
  const reply = { type: 'question-answer' as const, taskId: 'task', callId: content.callId }
  send({ ...reply, id: 'wrong', answers: [{ id: 'direction', selected: ['厨师'] }] })
  expect(await hear('reply')).toMatchObject({ error: '请选择问题提供的有效选项' })
  send({ ...reply, id: 'right', answers })
  expect(await hear('reply', ({ id }) => id === 'right')).toMatchObject({
    result: { accepted: true, continued: false },
  })
  expect((await hear('result')).text).toContain('前端')

  send({ ...reply, id: 'late', answers })
  expect(await hear('reply', ({ id }) => id === 'late')).toMatchObject({
    result: { accepted: false },
  })
})

test('a message joins the running turn, but not one that is over', async () => {
  const { send, hear, all } = await start()
  send(chat('你好'))
  await hear('chat-delta')
  const splice = { type: 'splice' as const, taskId: 'task', epoch: 'first' }
  send({ ...splice, id: 'running', text: '谢谢' })
  expect(await hear('reply')).toMatchObject({ id: 'running', result: { accepted: true } })
  expect((await hear('result')).text).toContain('不客气')
  expect(all('result')).toHaveLength(1)

  send({ ...splice, id: 'over', text: '还在吗' })
  expect(await hear('reply', ({ id }) => id === 'over')).toMatchObject({
    result: { accepted: false },
  })
})

test('a model that fails twice is asked again', async () => {
  server.switches.next({ path: `${ASSISTANT}/*`, times: 2, refuse: { status: 500 } })
  const { send, hear, all } = await start()
  send(chat('你好'))
  expect((await hear('result')).endReason).toBe('completed')
  const notices = all('chat-message').filter(({ message }) => message.content.type === 'retry')
  expect(notices.map(({ message }) => message.content)).toMatchObject([{ retry: 1 }, { retry: 2 }])
  expect(new Set(notices.map(({ message }) => message.id)).size).toBe(1)
})

test('a model that never answers ends the turn with the reason', async () => {
  server.switches.next({ path: `${ASSISTANT}/*`, times: 2, delayMs: 3000 })
  const { send, hear } = await start(undefined, { VANDU_DESKTOP_MODEL_SILENCE_MS: '200' })
  send(chat('你好'))
  expect(await hear('error')).toMatchObject({ message: '模型长时间没有回应，请稍后再试' })
})

test('an ended login is told, and what the server says about it keeps no secret', async () => {
  const refuse = { status: 403, message: `${token} 无权使用` }
  server.switches.next({ path: `${ASSISTANT}/*`, refuse })
  const { send, hear } = await start()
  send(chat('你好'))
  expect(await hear('error')).toMatchObject({ message: '[token] 无权使用' })
  server.accounts.signOut(60001)
  send(chat('你好', 'second'))
  await hear('error', ({ message }) => message === '登录已过期，请重新登录后继续')
})

const BRIEF =
  '请只填写本任务指定岗位。根据本轮档案先观察官网，保留已有内容，不猜测缺失资料。登录、验证码、上传和最终提交前停下，交给我操作。禁止自动提交。'

const form = `
  <label>姓名 <input name=name required></label>
  <label>手机号码 <input name=phone value=13900000000></label>
  <label>毕业院校 <input name=school></label>
  <label>紧急联系人 <input name=contact></label>
  <button onclick="document.title = '已提交'">提交申请</button>`
const valueOf = (name: string) => page.evaluate(`document.querySelector('[name=${name}]').value`)

function client() {
  const commands: AgentCommand[] = []
  const carryOut = (command: AgentCommand) => {
    commands.push(command)
    const { action, hook } = command
    if (action === 'agent_api') return { result: null }
    if (action === 'cdp_connect') return { endpoint: page.endpoint }
    if (hook !== 'manual_submission') return { ok: true }
    const createdAt = new Date().toISOString()
    return { id: crypto.randomUUID(), kind: 'action', action: '完成投递', createdAt }
  }
  const hooks = () => commands.filter(({ hook }) => hook && hook !== 'replay_action')
  return { commands, carryOut, hooks }
}

test('an application is filled from the profile and goes to the user before it is submitted', async () => {
  await page.show(form)
  const { carryOut, commands, hooks } = client()
  const { send, hear } = await start(carryOut)
  const run = await application(BRIEF, { brief: true, userMessage: false, url: page.url })
  send(run)
  const { attention } = await hear('result')

  const values = await Promise.all(['name', 'phone', 'school', 'contact'].map(valueOf))
  expect(values).toEqual(['林一舟', '13900000000', '江州大学', ''])
  const notes = hooks().filter(({ hook }) => hook !== 'form')
  expect(notes).toMatchObject([{ hook: 'confirmation', value: { status: 'pending' } }])
  expect(attention?.action).toBe('确认投递')
  expect(await page.evaluate('document.title')).toBe('')
  expect(commands.some(({ op }) => op === 'messages.save')).toBe(true)

  const approved = { id: crypto.randomUUID(), summary: '', status: 'approved' as const }
  const confirmation = { id: approved.id, approved: true }
  send({ ...run, epoch: 'second', text: '', confirmation, confirmationState: approved })
  await hear('result', ({ epoch }) => epoch === 'second')
  expect(hooks().at(-1)).toMatchObject({ hook: 'manual_submission' })

  await page.evaluate(`document.body.append('投递成功，感谢你的关注')`)
  send({ ...run, epoch: 'third', text: '我已提交' })
  const { submission } = await hear('result', ({ epoch }) => epoch === 'third')
  expect(submission).toEqual({
    submittedUrl: page.url,
    note: '网页显示投递成功',
  })
})

test('a login page is the user’s', async () => {
  await page.show(`
    <label>手机号 <input name=phone></label>
    <label>登录密码 <input name=password type=password value=geheim></label>`)
  const { carryOut } = client()
  const { send, hear, heard } = await start(carryOut)
  send(await application(BRIEF, { brief: true, userMessage: false }))
  expect((await hear('result')).attention).toMatchObject({ action: '登录招聘网站' })
  expect(await valueOf('phone')).toBe('')
  expect(JSON.stringify(heard)).not.toContain('geheim')
})

test('a worker killed while it writes its journal loses no other line', async () => {
  const traces = join(home, 'traces')
  await start()
  worker.send(await application('继续'))
  await worker.hear('browser-request', ({ command }) => command.action === 'cdp_connect')
  await worker.end('SIGKILL')
  const [lines = ''] = readdirSync(traces).filter((name) => name.endsWith('.ndjson'))
  appendFileSync(join(traces, lines), '{"kind":"tool","res')

  // The next turn's end uploads what is left over.
  await page.show('没有表单')
  const { carryOut } = client()
  await start(carryOut)
  worker.send(await application('继续'))
  const runId = lines.slice(0, 36)
  const { body } = await worker.hear('agent-telemetry', (one) => one.body.runId === runId)
  await worker.hear('agent-telemetry', (one) => one.body.runId === runId && one.finish)
  const journal = gunzipSync(Buffer.from(body.gzip as string, 'base64'))
    .toString()
    .split('\n')
  expect(journal.slice(-3)).toEqual([
    '{"kind":"tool","res',
    '{"kind":"finish","data":{"interrupted":true}}',
    '',
  ])
})
