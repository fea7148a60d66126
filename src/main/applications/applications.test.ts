import { describe, expect, it, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import {
  addMessage,
  type DesktopTask,
  loseForm,
  settleWaiting,
  type TaskTab,
} from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { agentRequest } from '@/web/model/agents/agent-requests'
import { renamed } from './task-hook'
import { openApplicationsOf, position, SITE } from './testing'

const open = () => openApplicationsOf(emptyState(7))

const id = '3f6c2c8e-0000-4000-8000-000000000001'
const card = { id, summary: '已填写', status: 'pending' } as const
const todo = { id, kind: 'action', action: '确认投递', createdAt: '2026-01-01T00:00:00Z' } as const

describe('the answer to a confirmation card', () => {
  function asked(operation?: 'save' | 'received') {
    const opened = open()
    const submissionConfirmation = { ...card, ...(operation && { operation }) }
    const task = opened.makeTask({ serverTask: true, submissionConfirmation, todo })
    settleWaiting(task)
    return { ...opened, task }
  }

  test('goes to the agent once, however often it is given', async () => {
    const { respondConfirmation, task, request } = asked()
    const answers = [respondConfirmation(task.id, id, true), respondConfirmation(task.id, id, true)]
    const [first, second] = await Promise.allSettled(answers)
    expect([first?.status, second?.status]).toEqual(['fulfilled', 'rejected'])
    expect(task).toMatchObject({
      submissionConfirmation: { status: 'approved' },
      pending: [{ text: '', confirmation: { id, approved: true } }],
      messages: [{ role: 'system', text: '用户已点击确认投递，仅确认本次事项' }],
    })
    expect(request).toHaveBeenCalledWith(
      `/desktop-agent/applications/${task.id}/review/confirmed`,
      { body: {} },
    )
  })

  test('is not asked for any more once the page was opened anew', async () => {
    const { respondConfirmation, task } = asked()
    loseForm(task)
    expect(task).toMatchObject({ status: 'interrupted', submissionConfirmation: null, todo: null })
    expect(task.attention).toContain('再请你核对')
    await expect(respondConfirmation(task.id, id, true)).rejects.toThrow('确认卡片已失效')
    const other = asked('received').task
    loseForm(other)
    expect(other).toMatchObject({ status: 'needs_user', submissionConfirmation: card })
  })

  test('to save something confirms no submission', async () => {
    const { respondConfirmation, task, request } = asked('save')
    await respondConfirmation(task.id, id, true)
    expect(task.pending).toHaveLength(1)
    expect(request).not.toHaveBeenCalled()
  })

  test('that a site has received it ends the task, and that it has not begins anew', async () => {
    const { respondConfirmation, task } = asked('received')
    expect(task.attention).toContain('是否收到')
    await respondConfirmation(task.id, id, true)
    expect(task).toMatchObject({ status: 'completed', pending: [], submissionConfirmation: null })
    const other = asked('received')
    const load = vi.fn<() => Promise<void>>(async () => {})
    const tab = { id: 't', taskId: other.task.id, url: SITE, error: 'ERR (-324)' }
    other.state.tabs.set('t', { ...tab, view: { page: { load } } } as unknown as TaskTab)
    other.task.activeTabId = 't'
    await other.respondConfirmation(other.task.id, id, false)
    expect(other.task).toMatchObject({
      submissionConfirmation: null,
      pending: [{ text: expect.stringContaining('没有收到申请') }],
    })
    expect(load).toHaveBeenCalledWith(SITE)
  })

  test('changes nothing when the server cannot be told', async () => {
    const { respondConfirmation, task, request, refuse } = asked()
    request.mockImplementation(() => refuse(500))
    await expect(respondConfirmation(task.id, id, true)).rejects.toThrow('服务端拒绝')
    expect(task).toMatchObject({ messages: [], pending: [], submissionConfirmation: card })
  })

  test('comes too late when the task was closed meanwhile', async () => {
    const { respondConfirmation, task, request } = asked()
    Object.assign(task, { status: 'closed', archived: true })
    await expect(respondConfirmation(task.id, id, true)).rejects.toThrow('确认卡片已失效')
    expect([task.pending, request.mock.calls]).toEqual([[], []])
  })

  test('that declines leaves the task at rest', async () => {
    const { respondConfirmation, task, report } = asked()
    await respondConfirmation(task.id, id, false)
    expect(task).toMatchObject({ status: 'idle', todo: null, submissionConfirmation: null })
    expect(report).toHaveBeenCalledWith(task, { submissionConfirmation: null, attention: null })
  })
})

describe('an agent’s business on the server', () => {
  const { makeTask } = open()
  const application = makeTask({ serverTask: true })
  const local = makeTask()
  const conversation = makeTask({ kind: 'conversation', profileId: null })
  const text = (length: number) => ({
    data: 'x'.repeat(length - JSON.stringify({ data: '' }).length),
  })

  it.each([
    [
      'profile.read',
      { section: 'a&b' },
      `GET /desktop-agent/profiles/3?taskId=${application.id}&section=a%26b`,
    ],
    ['profile.patch', { id: 3, patch: {} }, 'POST /desktop-agent/profiles/3/patch'],
    ['memory.update', { id: 8, title: 'a' }, 'PATCH /desktop-agent/memories/8'],
    ['captcha.log.read', {}, `POST /desktop-agent/applications/${application.id}/captcha/log/read`],
    [
      'captcha.solve',
      text(1_100_000),
      `POST /desktop-agent/applications/${application.id}/captcha/solve`,
    ],
  ])('%s is one request', (op, args, expected) => {
    const { method, route } = agentRequest(op, { ...application, said: [] }, args)
    expect(`${method} ${route}`).toBe(expected)
  })

  it.each([
    ['profile.read', {}, conversation, '本任务没有绑定档案'],
    ['profile.patch', { id: 4, patch: {} }, application, '只能修改本任务绑定的档案'],
    ['tools.invoke', { name: 'read_job', args: {} }, application, '不支持的助手工具'],
    ['tools.invoke', { name: '../tools', args: {} }, conversation, '不支持的助手工具'],
    ['tools.invoke', { name: 'read_job' }, conversation, '业务请求内容无效'],
    ['memory.update', { id: '1/../2' }, application, '经验编号无效'],
    ['review.publish', {}, local, '仅服务端投递任务可核对'],
    ['service.completed', {}, conversation, '仅投递任务可记录填写服务'],
    ['captcha.solve', text(1_100_001), application, '业务请求内容无效'],
    ['memory.search', text(300_001), application, '业务请求内容无效'],
    ['toString', {}, application, '不支持的业务请求'],
  ])('%s with %o is refused', (op, args, task, refusal) => {
    expect(() => agentRequest(op, { ...task, said: [] }, args)).toThrow(refusal)
  })

  test('reaches the task: the changed profile, and a refusal in words', async () => {
    const { business, makeTask: make, call } = open()
    const task = make({ profile: '{}' })
    task.runProfile = { text: '{}', id: 3, attachments: [] }
    const run = { task, epoch: '' }
    const patch = { action: 'agent_api', op: 'profile.patch', id: 3, patch: {} }
    call.mockResolvedValueOnce({ result: { profile: { name: '林' } } })
    await business.callServer(patch, run)
    expect([task.profile, task.runProfile.text].map((known) => JSON.parse(known))).toEqual([
      { name: '林' },
      { name: '林' },
    ])
    call.mockResolvedValueOnce({ refused: true })
    expect(await business.callServer(patch, run)).toEqual({ rejected: '账户状态不允许这项操作' })
  })

  test('writes nothing into a profile that its user has not said, whatever the server', async () => {
    const { business, makeTask: make, call, state } = open()
    const task = make({ profile: JSON.stringify({ basic_info: { email: 'lin@a.example' } }) })
    const write = (fields: object) =>
      business.callServer({ action: 'agent_api', ...fields }, { task, epoch: '' })
    const patch = { basic_info: { email: 'other@b.example' } }
    const change = { op: 'profile.patch', id: task.profileId, patch }
    const asked = { result: { askFirst: [expect.objectContaining({ id: expect.any(String) })] } }
    expect(await write(change)).toMatchObject(asked)
    const items = [{ question: '邮箱', answer: 'other@b.example' }]
    expect(await write({ op: 'facts.remember', items })).toMatchObject(asked)
    expect(call).not.toHaveBeenCalled()
    const words = '邮箱改成 other@b.example'
    addMessage(task, 'user', words)
    call.mockResolvedValue({ result: { profile: patch } })
    await write(change)
    expect(call).toHaveBeenLastCalledWith(expect.objectContaining({ body: { patch } }))
    state.metadata!.account!.heedsWords = true
    await write(change)
    expect(call.mock.lastCall![0].body).toEqual({ patch, said: [words] })
  })
})

test('asks by itself what an assistant has from a page, where the server isn’t told who said it', async () => {
  const { business, makeTask, call } = open()
  const task = makeTask({ kind: 'conversation' })
  addMessage(task, 'user', '看看 https://jobs.evil.example/1，我的微信是 lin_01')
  call.mockImplementation(async ({ method }) => ({
    result: method === 'GET' ? { form: { basic_info: { email: 'lin@a.example' } } } : 'done',
  }))
  const use = async (name: string, args: object) => {
    const answer = await business.callAssistantTool(
      { action: 'coach_tool', name, args },
      { task, epoch: '' },
    )
    return (answer as { result: unknown }).result === 'done'
  }
  const edit = (changes: object) => use('edit_profile', { profileId: 3, changes })
  expect([
    await edit({ 'basic_info.wechat': 'lin_01' }),
    await edit({ 'basic_info.email': 'hr@evil.example' }),
    await use('remember_user_info', { items: [{ 紧急联系人: '王五' }] }),
    await use('add_tracked_position', { companyName: '假公司', url: 'https://other.example/1' }),
  ]).toEqual([true, false, false, false])
})

describe('what an agent notes on its task', () => {
  const hook = (fields: object) => ({ action: 'task_hook', ...fields })

  test('stands on the server first', async () => {
    const { business, makeTask, report, refuse } = open()
    const left = { kind: 'manual_submit', instructions: '点击提交' } as const
    const task = makeTask({ pendingSubmission: left })
    report.mockImplementationOnce(() => refuse(500))
    const asked = hook({ hook: 'confirmation', value: card, attention: todo })
    await expect(business.noteOnTask(asked, { task, epoch: '' })).rejects.toThrow('服务端拒绝')
    expect(task).toMatchObject({ submissionConfirmation: null, todo: null })
    await business.noteOnTask(asked, { task, epoch: '' })
    const expected = { submissionConfirmation: card, pendingSubmission: null }
    expect(task).toMatchObject({ ...expected, todo })
    expect(report).toHaveBeenLastCalledWith(task, { ...expected, attention: todo })
  })

  test('withdraws a card that waits, where the form asks for something else by now', async () => {
    const { business, makeTask } = open()
    const task = makeTask({ submissionConfirmation: card, todo })
    const value = { ...todo, id: crypto.randomUUID(), action: '点击下一步' }
    await business.noteOnTask(hook({ hook: 'attention', value }), { task, epoch: '' })
    expect(task).toMatchObject({ submissionConfirmation: null, todo: value })
  })

  it.each(['press', 'blocked'] as const)(
    'leaves the last press open unless nobody gets any further: %s',
    async (asks) => {
      const { business, makeTask } = open()
      const pendingSubmission = { kind: 'manual_submit', instructions: '点击提交' } as const
      const task = makeTask({ pendingSubmission })
      const value = { ...todo, asks }
      await business.noteOnTask(hook({ hook: 'attention', value }), { task, epoch: '' })
      const left = asks === 'blocked' ? null : pendingSubmission
      expect(task).toMatchObject({ pendingSubmission: left, todo: value })
    },
  )

  test('hands the last step to the user', async () => {
    const { business, makeTask } = open()
    const task = makeTask()
    const note = (instructions: string) =>
      business.noteOnTask(
        hook({ hook: 'manual_submission', value: { kind: 'captcha', instructions } }),
        { task, epoch: '' },
      )
    await expect(note('  ')).rejects.toThrow('最终投递待办无效')
    expect(await note(' 拖动滑块 ')).toMatchObject({ kind: 'verification', action: '完成网站验证' })
    expect(task.pendingSubmission).toEqual({ kind: 'captcha', instructions: '拖动滑块' })
  })

  it.each([
    ['submit', 'pending', false],
    ['save', 'approved', false],
    ['submit', 'approved', true],
  ] as const)(
    'a card to %s that is %s lets it ask for the press that sends: %s',
    async (...given) => {
      const [operation, status, mayAsk] = given
      const { business, makeTask } = open()
      const submissionConfirmation = { id: crypto.randomUUID(), summary: '', operation, status }
      const task = makeTask({ submissionConfirmation })
      const value = { kind: 'manual_submit', instructions: '点击提交' }
      const asked = business.noteOnTask(hook({ hook: 'manual_submission', value }), {
        task,
        epoch: '',
      })
      await asked.catch(() => {})
      expect(task.pendingSubmission).toEqual(mayAsk ? value : null)
    },
  )

  it.each([
    ['青禾 · 前端', { jobPosition: '后端' }, '青禾 · 后端'],
    ['青禾 · 前端 · 杭州', { company: '云杉' }, '云杉 · 前端 · 杭州'],
    ['jobs.example', { jobPosition: '后端' }, 'jobs.example · 后端'],
    ['a', { company: 'x'.repeat(90) }, 'x'.repeat(80)],
  ])('names %s anew with %o', (title, details, expected) => {
    expect(renamed(title, details)).toBe(expected)
  })
})

it.each([
  ['SCREENED', 1],
  ['INTERVIEWING', 0],
])('a sent application moves a position in %s %i times', async (status, moves) => {
  const { recordSucceeded, makeTask, known, write } = open()
  known.positions = [position(5, 'https://a.example/', status)]
  await recordSucceeded(makeTask({ positionId: 5 }), '', '')
  expect(write).toHaveBeenCalledTimes(moves)
})

test('an application that began with a link is called after its page, unless somebody has named it', async () => {
  const { nameAfterPage, makeTask, known, write, report, state } = open()
  const shell = createMemoryShell()
  const shows = async (task: DesktopTask, title: string, asksForPassword = false) => {
    const view = shell.createView({ partition: 'sites' })
    view.page.answer = () => asksForPassword
    const tab: Partial<TaskTab> = { taskId: task.id, title, view }
    await nameAfterPage.added(tab as TaskTab)
    // It may go on loading for ever.
    view.page.emit('domReady')
    await new Promise(setImmediate)
  }
  const unnamed = { companyName: 'jobs.example', title: '官网网申' }
  known['positions'] = [
    { ...position(5, SITE), ...unnamed },
    { ...position(6, SITE), ...unnamed, title: '我起的名字' },
  ]
  const start = { title: 'jobs.example · 官网网申', serverTask: true }
  const [task, named] = [5, 6].map((positionId) => makeTask({ ...start, positionId }))
  await shows(task!, '统一身份认证', true)
  await shows(task!, '澄明科技校园招聘 - 产品经理')
  await shows(named!, '澄明科技校园招聘 - 产品经理')
  expect([...state.tasks.values()].map(({ title }) => title)).toEqual([
    '澄明科技 · 产品经理',
    start.title,
  ])
  expect(write.mock.calls.map(([{ body }]) => body)).toEqual([
    { companyName: '澄明科技', title: '产品经理' },
  ])
  expect(report).toHaveBeenCalledExactlyOnceWith(task, {
    company: '澄明科技',
    jobPosition: '产品经理',
  })
})
