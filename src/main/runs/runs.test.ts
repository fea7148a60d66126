import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { afterAll, describe, expect, test, vi } from 'vitest'
import { SubmissionGuard } from '@/platform/agent-pages'
import { createMemoryShell } from '@/platform/shell/memory'
import { ServerError } from '@/src/main/account'
import {
  acceptMessage,
  addMessage,
  type ClientState,
  closeTask,
  type DesktopTask,
  type RestoredTask,
  restoreTasks,
  type TaskTab,
} from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { historyOf, runStart } from './run-message'
import { openRunsOf } from './testing'

const dataRoot = mkdtempSync(join(tmpdir(), 'runs-'))
afterAll(() => rmSync(dataRoot, { recursive: true }))

const openRuns = () => openRunsOf(emptyState(7), dataRoot)

const ID = '11111111-1111-4111-8111-111111111111'
const MiB = 1024 * 1024
const fileOf = (size: number) => ({ id: 5, data: Buffer.alloc(size).toString('base64') })

test('a run gets the words before it, the profile and the way to the model', async () => {
  const { prompt, endRun, state, runs } = openRuns()
  const taskId = await prompt('你好', { taskId: null, newTaskId: ID })
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
  const task = state.tasks.get(taskId)!
  const content = { type: 'tool_call', callId: '1', name: 'read_job' } as const
  for (let call = 0; call < 16; call++) {
    acceptMessage(task, { id: `${call}`, role: 'assistant', content, createdAt: '' })
  }
  const end = { type: 'result', taskId, endReason: 'completed' } as const
  endRun(task, { ...end, epoch: task.epoch!, text: '你好，我是助手' })
  await prompt('然后呢', { taskId })
  await vi.waitFor(() => expect(runs()).toHaveLength(2))
  expect(runs()[1]).toMatchObject({
    text: '然后呢',
    userMessage: true,
    profileId: 3,
    history: [
      { role: 'user', text: '你好' },
      { role: 'assistant', text: '你好，我是助手' },
    ],
    model: {
      provider: 'local',
      baseURL: 'https://api.example/desktop-agent/assistant/llm',
      token: 'secret-login',
    },
  })
})

test('an application’s agent gets what it had kept of the form, also after a restart', () => {
  const form = { pages: ['基本信息'] }
  const saved = { id: ID, kind: 'application', form }
  const [{ task }] = restoreTasks(emptyState(7), [saved]) as [RestoredTask]
  const input = { text: '继续', messageId: null }
  expect(runStart(task, input, { url: '', title: '', viewport: null }).form).toEqual(form)
  closeTask(task, '')
  expect(task.form).toBeUndefined()
})

test('an application’s agent knows what its user has said before, on question cards too', async () => {
  const task = openRuns().makeTask({ kind: 'application' })
  const questions = [{ id: 'city', question: '想去哪个城市？', options: [{ label: '杭州' }] }]
  const card = { callId: 'c', name: 'ask_user_question' }
  const answers = [{ id: 'city', selected: ['杭州'] }]
  const accept = (id: string, role: 'assistant' | 'tool', content: object) =>
    acceptMessage(task, { id, role, content: content as never, createdAt: '' })
  accept('1', 'assistant', { ...card, type: 'tool_call', arguments: { questions } })
  accept('2', 'tool', { ...card, type: 'tool_result', isError: false, questionAnswers: answers })
  addMessage(task, 'user', '只投前端', { delivery: 'consumed' })
  expect(historyOf(task, null)).toEqual([
    { role: 'user', text: '想去哪个城市？\n杭州' },
    { role: 'user', text: '只投前端' },
  ])
})

describe('a message is refused', () => {
  const ended = { id: ID, status: 'closed' } as const
  test.each([
    ['when it is blank', {}, ' ', {}, '请输入消息或添加附件'],
    ['when it is too long', {}, 'a'.repeat(50_001), {}, '请输入消息或添加附件'],
    ['for a task that ended', ended, '好', { taskId: ID }, '这个任务已结束，请新建投递或对话'],
    [
      'for another account',
      { id: ID, ownerUid: 8 },
      '好',
      { taskId: ID },
      '对话不存在或账号已变化',
    ],
    ['by an account that left', {}, '好', { taskId: null, ownerUid: 8 }, '登录账户已经变化'],
    ['for a bad id', {}, '好', { taskId: null, newTaskId: ID.slice(1) }, '对话编号无效'],
    ['with six files', {}, '', { attachments: Array(6).fill(fileOf(1)) }, '最多添加 5 个附件'],
    [
      'with a strange file',
      {},
      '',
      { attachments: [{ id: 6, data: '' }] },
      '附件不存在或不属于当前账号',
    ],
    ['with a broken file', {}, '', { attachments: [{ id: 5, data: 'a=b' }] }, '附件数据无效或过大'],
    ['with a large file', {}, '', { attachments: [fileOf(10 * MiB + 1)] }, '每个附件不能超过 10MB'],
  ])('%s', async (_, start, text, input, reason) => {
    const { prompt, makeTask, runs } = openRuns()
    makeTask(start)
    await expect(prompt(text, input)).rejects.toThrow(reason)
    expect(runs()).toEqual([])
  })
})

test('a message that is sent twice starts one run, with its file', async () => {
  const { prompt, state, runs } = openRuns()
  const message = { taskId: null, newTaskId: ID, clientMessageId: ID }
  const attachments = [fileOf(10 * MiB)]
  const send = () => prompt('看看简历', { ...message, attachments })
  expect([await send(), await send()]).toEqual([ID, ID])
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
  expect(state.tasks.get(ID)?.messages).toHaveLength(1)
  const localPath = runs()[0]?.newAttachments[0]?.localPath ?? ''
  // A site is told its name, too.
  expect(basename(localPath)).toBe('简历.pdf')
  expect([statSync(localPath).size, statSync(localPath).mode & 0o777]).toEqual([10 * MiB, 0o600])
})

test.each([
  ['accepted, joins the run', async () => ({ accepted: true }), 'consumed'],
  ['refused, waits for the next run', async () => ({ accepted: false }), 'queued'],
  ['left without a reply, waits for the next run', () => Promise.reject(new Error()), 'queued'],
])('a message during a run, %s', async (_, reply, delivery) => {
  const { prompt, endRun, state, call, runs } = openRuns()
  const taskId = await prompt('你好', { taskId: null })
  const task = state.tasks.get(taskId)!
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
  call.mockImplementation(reply)
  await prompt('补充一句', { taskId })
  await vi.waitFor(() => expect(task.pending.some(({ splicing }) => splicing)).toBe(false))
  expect(task.messages.at(-1)).toMatchObject({ text: '补充一句', delivery })
  const result = { type: 'result', taskId, epoch: task.epoch!, text: '', endReason: 'completed' }
  endRun(task, result as Parameters<typeof endRun>[1])
  await vi.waitFor(() => expect(runs()).toHaveLength(delivery === 'queued' ? 2 : 1))
  expect(task.status).toBe(delivery === 'queued' ? 'running' : 'idle')
})

/** The task's site was down when its page was opened. */
async function failPage(state: ClientState, task: DesktopTask) {
  const { page } = createMemoryShell().createView({ partition: 'site' })
  await page.load('https://jobs.cn/1')
  const bounds = { x: 0, y: 0, width: 0, height: 0 }
  const tab = {
    id: 't',
    taskId: task.id,
    url: page.url,
    error: 'ERR (-105)',
    view: { page, bounds },
  }
  state.tabs.set('t', tab as unknown as TaskTab)
  task.activeTabId = 't'
  return { page, tab }
}

test('what its user has approved is theirs again when the page is not there', async () => {
  const { makeTask, state, drainQueue, copies } = openRuns()
  const card = { id: 'card', title: '', summary: '', consequences: '', status: 'approved' } as const
  const task = makeTask({ kind: 'application', serverTask: true, submissionConfirmation: card })
  task.pending = [{ text: '', messageId: null, confirmation: { id: card.id, approved: true } }]
  await failPage(state, task)
  drainQueue()
  const submissionConfirmation = { ...card, status: 'pending' }
  const messages = [{ role: 'system', text: expect.stringContaining('再确认一次') }]
  expect(task).toMatchObject({
    status: 'needs_user',
    pending: [],
    submissionConfirmation,
    messages,
  })
  const told = expect.objectContaining({ submissionConfirmation })
  expect(copies.report).toHaveBeenCalledWith(task, told)
})

test('an application begins with the next good load of its page', async () => {
  const { makeTask, state, copies, prompt, runs } = openRuns()
  const task = makeTask({ kind: 'application', serverTask: true })
  const { page, tab } = await failPage(state, task)
  await prompt('开始填写', { taskId: task.id })
  expect(task).toMatchObject({ status: 'queued', attention: expect.stringContaining('自动开始') })
  expect(copies.report).toHaveBeenCalledOnce()
  Object.assign(tab, { error: null })
  // One of its pictures never comes.
  Object.assign(page, { loadingMainFrame: true })
  Object.assign(tab, { isReadable: true })
  await prompt('现在可以了', { taskId: task.id })
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
})

test('what became of an application is asked where its site has failed at the user’s own sending', async () => {
  const { makeTask, state, prompt, runs } = openRuns()
  const task = makeTask({ kind: 'application', serverTask: true })
  const { page } = await failPage(state, task)
  vi.spyOn(SubmissionGuard.of(page).ownSending, 'isUnclear', 'get').mockReturnValue(true)
  await prompt('我已提交', { taskId: task.id })
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
})

test('an application begins on no notice that its site is out of order', async () => {
  const { makeTask, state, drainQueue, runs } = openRuns()
  const task = makeTask({ kind: 'application', serverTask: true })
  const { page, tab } = await failPage(state, task)
  const next = (isOut: boolean) => {
    page.answer = () => isOut
    Object.assign(tab, { error: null, isOutOfOrder: false })
    drainQueue()
  }
  task.pending = [{ text: '请填写', messageId: null, brief: true }]
  for (let loads = 0; loads < 2; loads++) {
    task.attention = null
    next(true)
    await vi.waitFor(() => expect(task.attention).toContain('自动开始'))
  }
  next(false)
  await vi.waitFor(() => expect(runs()).toHaveLength(1))
})

test('agents hear that a site has never answered its user until one has come to the end of its turn', async () => {
  const { makeTask, state, prompt, runs, endRun } = openRuns()
  const task = makeTask({ kind: 'application', serverTask: true })
  const { page, tab } = await failPage(state, task)
  Object.assign(tab, { error: null })
  const { ownSending } = SubmissionGuard.of(page)
  vi.spyOn(ownSending, 'takeUnclear').mockReturnValueOnce(true)
  const run = { taskId: task.id, text: '' }
  const ends = [
    { ...run, type: 'error', message: '模型没有回应' },
    { ...run, type: 'result', endReason: 'completed' },
    { ...run, type: 'result', endReason: 'completed' },
  ] as const
  for (const [at, end] of ends.entries()) {
    await prompt('继续', { taskId: task.id })
    await vi.waitFor(() => expect(runs()).toHaveLength(at + 1))
    endRun(task, { ...end, epoch: task.epoch! })
  }
  expect(runs().map(({ isUnclear }) => isUnclear)).toEqual([true, true, false])
})

test('a run that is stopped while it starts never reaches the agent', async () => {
  const { prompt, control, state, request, runs, sent } = openRuns()
  let answer = (_route: object) => {}
  request.mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const taskId = await prompt('你好', { taskId: null })
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2))
  await control.stopTask(taskId)
  answer({ provider: 'local', model: 'scripted' })
  await expect(prompt('继续', { taskId })).rejects.toThrow('上一轮正在停止，请稍候再继续')
  expect([runs(), sent]).toEqual([[], [{ type: 'stop', taskId }]])
  expect(state.tasks.get(taskId)).toMatchObject({ status: 'stopped', stopping: true })
})

test('a run that the server refuses ends in words the user can read', async () => {
  const { prompt, state, request } = openRuns()
  request.mockRejectedValue(new Error('今日额度已用完'))
  const task = state.tasks.get(await prompt('你好', { taskId: null }))!
  await vi.waitFor(() => expect(task.status).toBe('error'))
  expect(task).toMatchObject({ epoch: null, browserMode: 'human', trace: '' })
  expect(task.messages.at(-1)?.content).toEqual({
    type: 'status',
    status: 'IDLE',
    reason: '今日额度已用完',
  })
})

describe('an answer to a question', () => {
  /** As many as an agent may ask for on one card. */
  const answers = Array.from({ length: 40 }, (_, at) => ({ id: `${at}`, selected: ['前端'] }))
  const given = { callId: 'call', answers, text: '前端' }
  test.each([
    [{ accepted: true, continued: false }, undefined],
    [{ accepted: true, continued: true }, 'consumed'],
    [{ accepted: false, continued: false }, 'queued'],
  ])('%o', async (reply, delivery) => {
    const { prompt, turn, state, call, runs } = openRuns()
    const taskId = await prompt('找岗位', { taskId: null })
    await vi.waitFor(() => expect(runs()).toHaveLength(1))
    call.mockResolvedValue(reply)
    await turn.answerQuestion(taskId, given)
    const [, answer] = state.tasks.get(taskId)!.messages
    expect(answer?.delivery).toBe(delivery)
  })
})

test('an answer that is to be kept goes into the profile, and to the applications that ask the same', async () => {
  const { makeTask, prompt, request } = openRuns()
  const profile = { basic_info: { name: '周岚', phone_number: '', email: 'a@b.example' } }
  request.mockResolvedValue({ profile })
  const keepAs = 'basic_info.email'
  const questions = [{ id: 'mail', question: '「邮箱」应该怎么填？', keepAs }]
  const [first, second] = ['one', 'two'].map((callId) => {
    const task = makeTask({ kind: 'application', profile: '{}', profileId: 3 })
    const call = { type: 'tool_call' as const, callId, name: 'ask_user_question' }
    const content = { ...call, arguments: { questions } }
    task.messages = [{ id: callId, role: 'assistant', text: '', time: '', content }]
    task.profileId = 3
    return task
  })
  // Written beside the card, it is an answer like any other.
  await prompt('a@b.example', { taskId: first!.id })
  await vi.waitFor(() => expect(second!.profile).toContain('a@b.example'))
  const facts = [{ place: keepAs, name: '邮箱', value: 'a@b.example' }]
  const sent = { body: { facts, taskId: first!.id } }
  expect(request).toHaveBeenCalledWith('/desktop-agent/profiles/3/facts', sent)
  expect(second!.messages.at(-1)).toMatchObject({
    text: '「邮箱」应该怎么填？\na@b.example',
    content: { questionReply: { callId: 'two' } },
  })
})

test('an answer that is taken back on its card leaves the profile, too', async () => {
  const { makeTask, prompt, turn, request } = openRuns()
  request.mockResolvedValue({ profile: { basic_info: { wechat: '' } } })
  const task = makeTask({ kind: 'application', profile: '{}', profileId: 3 })
  const fact = { place: 'basic_info.wechat', name: '微信' }
  const questions = [{ id: 'q', question: '「微信」应该怎么填？', keepAs: fact.place }]
  const call = { type: 'tool_call' as const, callId: 'one', name: 'ask_user_question' }
  const content = { ...call, arguments: { questions } }
  task.messages = [{ id: 'one', role: 'assistant', text: '', time: '', content }]
  task.profileId = 3
  await prompt('我想先看看', { taskId: task.id })
  await vi.waitFor(() => expect(task.unkept).toEqual([]))
  const skipped = { callId: 'one', answers: [{ id: 'q', selected: [] }], text: '已跳过' }
  await turn.answerQuestion(task.id, skipped)
  const facts = [{ ...fact, value: '我想先看看', isTakenBack: true }]
  const sent = { body: { facts, taskId: task.id } }
  await vi.waitFor(() =>
    expect(request).toHaveBeenCalledWith('/desktop-agent/profiles/3/facts', sent),
  )
})

test('an answer that is to be kept waits for its server, and needs no more than a profile there', async () => {
  const { makeTask, turn, request, keepAgain } = openRuns()
  const task = makeTask({ kind: 'application', profile: '{}', profileId: 3 })
  const questions = [{ id: 'mail', question: '「邮箱」应该怎么填？', keepAs: 'basic_info.email' }]
  const call = { type: 'tool_call' as const, callId: 'one', name: 'ask_user_question' }
  const content = { ...call, arguments: { questions } }
  task.messages = [{ id: 'one', role: 'assistant', text: '', time: '', content }]
  request.mockRejectedValue(new ServerError('线上服务暂时无法连接', 0))
  const answers = [{ id: 'mail', selected: [], custom: 'a@b.example', keep: true }]
  await turn.answerQuestion(task.id, { callId: 'one', answers, text: 'a@b.example' })
  await keepAgain()
  expect(task.unkept).toHaveLength(1)

  const supplementary = { content: '爱好：围棋\n邮箱：旧的' }
  request.mockImplementation(async (route, options) => {
    if (route.endsWith('/facts')) throw new ServerError('Not Found', 404)
    return options && 'body' in options ? null : { form: { supplementary } }
  })
  await keepAgain()
  const patch = { supplementary: { content: '爱好：围棋\n邮箱：a@b.example' } }
  expect(request).toHaveBeenLastCalledWith('/desktop-agent/profiles/3/patch', { body: { patch } })
  expect([task.unkept, task.profile]).toEqual([[], expect.stringContaining('a@b.example')])

  request.mockRejectedValue(new ServerError('档案不存在', 422))
  await turn.answerQuestion(task.id, { callId: 'one', answers, text: 'a@b.example' })
  await vi.waitFor(() => expect(task.messages.at(-1)?.text).toContain('「邮箱」的回答没有存进档案'))
})

test('what is corrected in one application goes into the profile, and to the others', async () => {
  const { makeTask, prompt, request } = openRuns()
  const [first, second] = [1, 2].map(() => {
    const task = makeTask({ kind: 'application', profile: '{}' })
    task.profileId = 3
    return task
  })
  const profile = { basic_info: { name: '周岚', phone_number: '', wechat: 'zhou' } }
  const told = '「微信」已存进档案「前端」，以后的申请也用它。'
  const usual = request.getMockImplementation()!
  request.mockImplementation(async (route, options) =>
    route.endsWith('/told') ? { profile, told } : usual(route, options),
  )
  const field = { name: '微信', value: '', kind: 'text', isRequired: false, options: [] }
  first!.form = { pages: [{ id: 'a', title: '报名', groups: [{ title: '', fields: [field] }] }] }
  await prompt('微信改成zhou', { taskId: first!.id })
  await vi.waitFor(() => expect(second!.profile).toContain('zhou'))
  expect(first!.messages.map(({ text }) => text)).toContain(told)
  const fields = [{ name: '微信', options: [] }]
  const body = { taskId: first!.id, text: '微信改成zhou', fields }
  expect(request).toHaveBeenCalledWith('/desktop-agent/profiles/3/told', { body })
})

describe('an application’s run', () => {
  const todo = { id: ID, kind: 'action', action: '登录招聘官网', createdAt: '2026-01-01T00:00:00Z' }
  const submission = { submittedUrl: 'https://jobs.example/done', note: '已提交' }
  test.each([
    ['leaves a to-do', { attention: todo }, 'needs_user', '登录招聘官网'],
    [
      'was cut short',
      { endReason: 'max_steps' },
      'interrupted',
      '本轮结束原因：max_steps，请核对页面后继续。',
    ],
    ['went in', { submission, attention: todo }, 'completed', null],
  ])('%s', (_, given, status, attention) => {
    const { makeTask, endRun, copies, recordSucceeded } = openRuns()
    const task = makeTask({ kind: 'application', serverTask: true })
    Object.assign(task, { epoch: 'now', status: 'running', browserMode: 'agent' })
    const result = {
      type: 'result',
      taskId: task.id,
      epoch: 'now',
      text: '好了',
      endReason: 'completed',
    }
    endRun(task, { ...result, ...given } as Parameters<typeof endRun>[1])
    expect(task).toMatchObject({ status, attention, epoch: null, browserMode: 'human' })
    const isIn = status === 'completed'
    expect(recordSucceeded).toHaveBeenCalledTimes(isIn ? 1 : 0)
    expect(copies.report).toHaveBeenCalledTimes(isIn ? 0 : 1)
  })
})

test('an application whose turn has ended with a question waits for its user', () => {
  const { makeTask, endRun } = openRuns()
  const login = {
    id: ID,
    kind: 'action',
    action: '登录',
    createdAt: '2026-01-01T00:00:00Z',
  } as const
  const task = makeTask({ kind: 'application', todo: login, handledAt: '2026-01-02T00:00:00Z' })
  const card = { id: ID, summary: '姓名：林一舟', status: 'pending' }
  Object.assign(task, { epoch: 'now', status: 'running', submissionConfirmation: card })
  const asked = { type: 'tool_result', callId: 'c', name: 'ask_user_question' } as const
  const content = { ...asked, isError: false, text: JSON.stringify({ pending: true }) }
  acceptMessage(task, { id: '1', role: 'tool', content, createdAt: '' })
  const end = { type: 'result', taskId: task.id, text: '等你回答', endReason: 'completed' } as const
  endRun(task, { ...end, epoch: 'now' })
  expect(task).toMatchObject({ status: 'needs_user', waitingReason: 'missing_info', todo: null })
  // What it told of isn't settled yet.
  expect(task.submissionConfirmation).toBeNull()

  Object.assign(task, { epoch: 'next' })
  endRun(task, { ...end, epoch: 'next' })
  expect(task.status).toBe('idle')
})

test('what the user has answered ends with the turn that took the answer', async () => {
  const { makeTask, endRun, control, copies } = openRuns()
  const createdAt = '2026-01-01T00:00:00Z'
  const asked = { id: ID, kind: 'action', action: '登录招聘官网', createdAt } as const
  const card = { id: ID, summary: '', status: 'approved' } as const
  const answer = {
    id: 'a',
    role: 'user',
    text: '好了',
    time: '2026-01-02',
    delivery: 'consumed',
  } as const
  const start = { kind: 'application', serverTask: true, todo: asked } as const
  const stopped = makeTask({ ...start, messages: [answer] })
  await control.stopTask(stopped.id)
  expect(stopped).toMatchObject({ status: 'stopped', todo: null })
  expect(copies.report.mock.lastCall?.[1]).toEqual({
    status: 'IDLE',
    stopped: true,
    attention: null,
  })

  const failed = makeTask({ ...start, messages: [answer] })
  endRun(failed, { type: 'error', taskId: failed.id, epoch: 'now', message: '已退出' })
  expect(failed).toMatchObject({ status: 'error', todo: null })

  const approved = makeTask({ ...start, submissionConfirmation: card })
  Object.assign(approved, { epoch: 'now', status: 'running' })
  const result = { type: 'result', taskId: approved.id, epoch: 'now', text: '' } as const
  endRun(approved, { ...result, endReason: 'completed' })
  expect(approved).toMatchObject({ status: 'idle', todo: null, submissionConfirmation: null })
  expect(copies.report.mock.lastCall?.[1]).toMatchObject({ submissionConfirmation: null })

  // Nothing came of it.
  const cut = makeTask({ ...start, submissionConfirmation: card })
  Object.assign(cut, { epoch: 'now', status: 'running' })
  endRun(cut, { type: 'error', taskId: cut.id, epoch: 'now', message: '模型暂时不可用' })
  const givenBack = { submissionConfirmation: { ...card, status: 'pending' } }
  expect(cut).toMatchObject({ status: 'needs_user', waitingReason: 'confirm_submission' })
  expect(cut).toMatchObject(givenBack)
  expect(copies.report.mock.lastCall?.[1]).toMatchObject(givenBack)
})

test('a message that comes too late does not reopen an application that went in', async () => {
  const { makeTask, prompt, endRun } = openRuns()
  const task = makeTask({ kind: 'application', serverTask: true })
  Object.assign(task, { epoch: 'now', status: 'running', browserMode: 'agent' })
  await prompt('再改一下电话', { taskId: task.id })
  await vi.waitFor(() => expect(task.pending[0]?.splicing).toBe(false))
  const submission = { submittedUrl: 'https://jobs.example/done', note: '已提交' }
  const result = { type: 'result', taskId: task.id, epoch: 'now', text: '' } as const
  endRun(task, { ...result, submission, endReason: 'completed' })
  expect(task).toMatchObject({ status: 'completed', pending: [] })
  expect(task.messages).toMatchObject([{ text: '再改一下电话', delivery: 'cancelled' }])
})

test('a message for an account that left while its profile was read goes nowhere', async () => {
  const { prompt, makeTask, state, runs } = openRuns()
  const { id } = makeTask()
  const sending = prompt('你好', { taskId: id })
  signIn(state, 8)
  await expect(sending).rejects.toThrow('登录账户已经变化，请重新打开对话')
  expect(runs()).toEqual([])
})
