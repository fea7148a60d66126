import { describe, expect, it, test } from 'vitest'
import { addMessage, DELEGATED_BRIEF } from '@/src/main/tasks'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { tellStart } from '@/web/model/applications/application-places'
import { openApplicationsOf, position, SITE } from './testing'

const open = () => openApplicationsOf(emptyState(7))

const job = {
  title: '前端开发',
  company: '青禾科技',
  cities: ['杭州', '上海', '北京', '成都'],
  url: SITE,
  status: 'open',
  snippet: '负责页面',
}

test('two clicks on a job make one position and one agent, which starts with the brief', async () => {
  const { startApplication, known, tasks, write, showApplication } = open()
  known.job = job
  const [first, second] = await Promise.all([
    startApplication({ jobId: 1 }),
    startApplication({ jobId: 1 }),
  ])
  const [task, ...others] = tasks()
  expect(others).toEqual([])
  expect(first).toMatchObject({ taskId: task?.id, reused: false, positionId: 90 })
  expect(second).toMatchObject({ taskId: task?.id, reused: true })
  expect(task).toMatchObject({
    title: '青禾科技 · 前端开发',
    status: 'queued',
    pending: [{ text: DELEGATED_BRIEF, brief: true, profileId: 3 }],
    messages: [{ hidden: true, delivery: 'queued' }],
  })
  expect(write.mock.calls.map(([{ body }]) => body)).toEqual([
    {
      title: '前端开发',
      companyName: '青禾科技',
      requirement: '负责页面',
      city: '杭州 / 上海 / 北京',
      source: 'job_hall',
      jobId: 1,
      url: SITE,
    },
  ])
  expect(showApplication).toHaveBeenCalledTimes(2)
})

it.each<[string, object, number | null, boolean]>([
  ['the same position, though its address has changed', { positionId: 5 }, 5, true],
  ['the same address', { url: SITE }, null, true],
  ['another address, both without a position', { url: 'https://other.example/' }, null, false],
])('an application for %s', async (_, input, positionId, reused) => {
  const { startApplication, known, makeTask } = open()
  known.positions = [position(5, 'https://moved.example/')]
  makeTask({ positionId, serverTask: true })
  expect(await startApplication(input)).toMatchObject({ reused })
})

test('a position that was saved with the same address, written otherwise, is not made again', async () => {
  const { startApplication, known, write } = open()
  const url = 'https://jobs.example/职位'
  known.positions = [position(5, url)]
  expect(await startApplication({ url })).toMatchObject({ positionId: 5 })
  expect(write).not.toHaveBeenCalled()
})

test('two jobs behind one entry address of the employer are two', async () => {
  const { startApplication, known, tasks } = open()
  known.positions = [position(5, SITE), position(6, SITE)]
  for (const positionId of [5, 6, 5]) await startApplication({ positionId })
  expect(tasks().map(({ positionId }) => positionId)).toEqual([5, 6])
})

test('an application that was only prepared is the one that begins', async () => {
  const { startApplication, tasks, register } = open()
  const { taskId } = await startApplication({ url: SITE, autoStart: false })
  expect(await startApplication({ url: SITE })).toMatchObject({ taskId, reused: false })
  expect(await startApplication({ url: SITE })).toMatchObject({ taskId, reused: true })
  expect(tasks()).toMatchObject([{ profileId: 3, positionId: 90, pending: [{}] }])
  expect(register).toHaveBeenCalledOnce()
})

test('an application that the server has refused begins once its user wants it all the same', async () => {
  const { startApplication, makeTask, register } = open()
  const task = makeTask({ status: 'error' })
  addMessage(task, 'user', '请填写')
  const started = await startApplication({ url: SITE, again: true })
  expect(started).toMatchObject({ taskId: task.id, reused: false })
  expect(register).toHaveBeenCalledOnce()
  expect(task.status).toBe('queued')
})

test('an application that has ended is not taken up again', async () => {
  const { startApplication, makeTask } = open()
  makeTask({ status: 'completed' })
  expect(await startApplication({ url: SITE })).toMatchObject({ reused: false })
})

test('one that is only prepared needs no agent, no server copy and no input', async () => {
  const { startApplication, agent, register, tasks } = open()
  agent.isReady.mockReturnValue(false)
  await startApplication({ url: SITE, autoStart: false })
  expect(tasks()).toMatchObject([{ status: 'idle', pending: [], serverTask: false }])
  expect(register).not.toHaveBeenCalled()
})

describe('nothing is left of a start', () => {
  test('before the agent is there', async () => {
    const { startApplication, agent, write, tasks } = open()
    agent.isReady.mockReturnValue(false)
    await expect(startApplication({ url: SITE })).rejects.toThrow('助手正在启动')
    expect(write).not.toHaveBeenCalled()
    expect(tasks()).toEqual([])
  })

  test('that the server refuses', async () => {
    const { startApplication, register, refuse, tasks } = open()
    register.mockImplementation(() => refuse(500))
    await expect(startApplication({ url: SITE })).rejects.toThrow('服务端拒绝')
    expect(tasks()).toEqual([])
  })

  test('whose conversation was stopped meanwhile', async () => {
    const { startApplication, register, delegate, leases, tasks } = open()
    const turn = delegate()
    register.mockImplementation(async () => leases.stop(turn.task.id))
    await expect(startApplication({ url: SITE }, turn)).rejects.toThrow('操作已暂停')
    expect(tasks()).toEqual([turn.task])
  })

  test('whose account left meanwhile', async () => {
    const { startApplication, state, register, tasks } = open()
    register.mockImplementation(async () => signIn(state, 8))
    await expect(startApplication({ url: SITE })).rejects.toThrow('登录账户已经变化，请重新投递')
    expect(tasks()).toEqual([])
  })
})

test('a conversation delegates with the profile and the files of its turn, and stays in front', async () => {
  const { startApplication, delegate, showApplication, state } = open()
  const turn = delegate()
  const { taskId } = await startApplication({ url: SITE }, turn)
  expect(state.tasks.get(taskId)).toMatchObject({
    profileId: 4,
    originConversationId: turn.task.id,
    applicationAttachments: [{ id: 1 }],
  })
  expect(turn.task.delegatedApplicationIds).toEqual([taskId])
  expect(showApplication).not.toHaveBeenCalled()
})

it.each<[string, object, object[], boolean]>([
  ['the user has named', { url: SITE }, [], true],
  ['only a page has named', { url: 'https://other.example/1' }, [], false],
  ['a job of the hall has', { jobId: 1, url: 'https://other.example/1' }, [], true],
  ['the user has saved', { positionId: 5 }, [{ source: 'manual' }], true],
  ['an agent has saved', { positionId: 5 }, [{ source: 'coach' }], false],
  ['an agent has saved from the hall', { positionId: 5 }, [{ source: 'coach', jobId: 2 }], true],
])(
  'a conversation begins an application at an address that %s',
  async (_, input, saved, begins) => {
    const { business, delegate, known, tasks } = open()
    known.job = { ...job, url: 'https://hall.example/1' }
    known.positions = saved.map((one) => ({ ...position(5, 'https://saved.example/1'), ...one }))
    const turn = delegate(`帮我投青禾的前端，还有 ${SITE}`)
    const start = business.startApplication({ action: 'start_application', ...input }, turn)
    const started = await tellStart(start)
    expect(started).toMatchObject(
      begins ? { reused: false } : { askFirst: [{ options: [{}, {}] }] },
    )
    expect(tasks()).toHaveLength(begins ? 2 : 1)
  },
)

it.each([
  [{ profile: 'x'.repeat(100_001) }, {}, '任务参数无效'],
  [{ jobId: 0 }, {}, 'jobId 无效'],
  [{ jobId: 1 }, { job: { ...job, status: 'closed' } }, '岗位未在招或缺少官网链接'],
  [{ jobId: 1 }, { job: { ...job, url: '' } }, '岗位未在招或缺少官网链接'],
  [{ url: SITE }, { positions: null }, '求职进度暂时不可用，请重新登录'],
  [{ positionId: 1 }, {}, 'positionId 只接受求职进度记录 ID；岗位大厅请使用 jobId'],
  [
    { positionId: 5, url: SITE },
    { positions: [position(5, 'https://other.example/')] },
    '岗位记录与官网链接不一致，请刷新后重试',
  ],
  [{ url: SITE, profileId: 0 }, {}, '请先选择求职档案'],
  [{ url: SITE }, { profile: null }, '所选档案还是空的'],
  [{ url: 'file:///etc/passwd' }, {}, '只能在浏览器中打开 HTTP(S) 网站，工作台请从顶部进入'],
])('%o is refused', async (input, server, refusal) => {
  const { startApplication, known, tasks } = open()
  Object.assign(known, server)
  await expect(startApplication(input)).rejects.toThrow(refusal)
  expect(tasks()).toEqual([])
})
