import { expect, it } from 'vitest'
import type { StreamMessage } from '@/platform/server/http/event-stream'
import { testServer } from '@/platform/server/test-client'
import { isUserActionNotice } from '@/web/model/agents/user-acts'
import { ApplicationTask } from '@/web/model/applications/task'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import { positionCalls } from '@/web/model/calls/positions'
import { taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'

const MINUTE = 60_000

async function listen(server: ReturnType<typeof testServer>, token: string) {
  const { body } = await server.app.request(`/api/sse?token=${token}`)
  const seen: StreamMessage[] = []
  const reading = (async () => {
    for await (const chunk of body!.pipeThrough(new TextDecoderStream())) {
      for (const [, data] of chunk.matchAll(/^data: (.+)$/gm)) seen.push(JSON.parse(data!))
    }
  })()
  return async () => {
    server.events.close()
    await reading
    return seen
  }
}

it('a task lives from its link to the submitted application', async () => {
  const server = testServer()
  const { call, clock } = server
  const token = await server.signIn()
  const stopListening = await listen(server, token)
  const url = 'https://campus.example/jobs/7'
  const { result: created } = await call('POST', '/apply/tasks', { url }, token)
  expect(created).toMatchObject({ status: 'QUEUED', queueReason: 'capacity' })
  const path = `/apply/tasks/${created.id}`
  const read = async () => (await call('GET', path, undefined, token)).result

  clock.advance(MINUTE)
  expect(await read()).toMatchObject({ status: 'IDLE', attention: { action: '登录招聘网站' } })
  const said = { message: '已完成', clientMessageId: crypto.randomUUID() }
  await call('POST', `${path}/message`, said, token)
  await call('POST', `${path}/message`, said, token)
  clock.advance(MINUTE)

  const { result: messages } = await call('GET', `${path}/messages`, undefined, token)
  expect(messages.filter(({ role }: { role: string }) => role === 'user')).toHaveLength(1)
  const { callId } = messages.at(-1).content
  const reply = (selected: string[]) =>
    call('POST', `${path}/user-question`, { callId, answers: [{ id: 'start', selected }] }, token)
  expect((await reply(['明天'])).message).toBe('请选择问题提供的有效选项')
  expect((await reply(['毕业后立即到岗'])).result.accepted).toBe(true)
  expect((await reply(['可提前实习'])).result.accepted).toBe(false)

  clock.advance(MINUTE)
  const { id: confirmationId } = (await read()).submissionConfirmation
  const approve = () =>
    call('POST', `${path}/submission-confirmation`, { confirmationId, approved: true }, token)
  expect((await approve()).status).toBe(200)
  expect((await approve()).status).toBe(409)
  const { result: after } = await call('GET', `${path}/messages`, undefined, token)
  const reasons = after.map(({ content }: { content: { reason?: string } }) => content.reason)
  expect(reasons.filter(isUserActionNotice)).toHaveLength(1)
  clock.advance(MINUTE)
  expect(await read()).toMatchObject({ status: 'SUCCEEDED' })

  const events = await stopListening()
  const updates = events.filter(
    ({ channel, event }) => channel === `apply:${created.id}` && event === 'task.update',
  )
  const statuses = updates.map(({ payload }) => ApplicationTask.parse(payload).status)
  const turns = statuses.filter((status, place) => status !== statuses[place - 1])
  expect(turns.join(' ')).toBe('QUEUED RUNNING IDLE RUNNING IDLE RUNNING IDLE RUNNING SUCCEEDED')
})

it('keeps tasks to their owner and lets a closed one rest', async () => {
  const { call, signIn, clock } = testServer()
  const token = await signIn()
  const body = { url: 'https://campus.example/jobs/7' }
  const { result: task } = await call('POST', '/apply/tasks', body, token)
  const stranger = await signIn('13712345678')
  expect((await call('POST', `/apply/tasks/${task.id}/close`, {}, stranger)).status).toBe(404)
  await call('POST', `/apply/tasks/${task.id}/close`, {}, token)
  clock.advance(MINUTE)
  const { result } = await call('GET', `/apply/tasks/${task.id}`, undefined, token)
  expect(result).toMatchObject({ status: 'CLOSED', closedReason: 'user' })
  const late = await call('POST', `/apply/tasks/${task.id}/message`, { message: '继续' }, token)
  expect(late.status).toBe(409)
})

it('starts nothing for a position without a link, and the others all the same', async () => {
  const { apiOf, signIn } = testServer()
  const token = await signIn('13712345678')
  const body = { title: '前端开发', companyName: '青禾科技', url: '' }
  const { id: positionId } = await apiOf(positionCalls, token).track({ body })
  const tasks = apiOf(taskCalls, token)
  await expect(tasks.create({ body: { positionId } })).rejects.toThrow('没有网申链接')
  const both = { tasks: [{ positionId }, { url: 'https://campus.example/jobs/7' }] }
  expect(await tasks.createBatch({ body: both })).toMatchObject({
    tasks: [{ company: 'campus.example' }],
    rejected: [{ positionId }],
  })
})

it.each([
  { site: 'campus.chizhu-semi.example', prompt: 'smsCode', enter: 'submitSmsCode' },
  { site: 'campus.weilan-med.example', prompt: 'emailCode', enter: 'submitEmailCode' },
] as const)('a site sends a $prompt, and asks once more after a slip', async (given) => {
  const { apiOf, signIn, clock, printed } = testServer()
  const token = await signIn('13712345678')
  const tasks = apiOf(taskCalls, token)
  const { id } = await tasks.create({ body: { url: `https://${given.site}/jobs/1` } })
  const asked = async () => (await tasks.read({ id })).attention!
  const enter = async (attentionId: string, code: string) =>
    apiOf(taskConversationCalls, token)[given.enter]({ id, body: { attentionId, code } })

  clock.advance(MINUTE)
  const first = await asked()
  expect(first[given.prompt]).toMatchObject({ attempt: 1 })
  const code = /】(\d{6})/.exec(printed.at(-1)!)![1]!
  expect(await enter(first.id, 'wrong1')).toMatchObject({ id, status: 'RUNNING' })
  clock.advance(MINUTE)
  const again = await asked()
  expect(again[given.prompt]).toMatchObject({ attempt: 2, retry: 'wrong_code' })
  await expect(enter(first.id, code)).rejects.toThrow('待办已更新')
  await enter(again.id, code)
  clock.advance(MINUTE)
  expect((await asked()).action).toBe('选择最早到岗时间')
})

it('sends a code that was not used in time once more, then leaves the login to its user', async () => {
  const { apiOf, signIn, clock } = testServer()
  const tasks = apiOf(taskCalls, await signIn('13712345678'))
  const { id } = await tasks.create({ body: { url: 'https://campus.chizhu-semi.example/1' } })
  clock.advance(11 * MINUTE)
  const { attention: again } = await tasks.read({ id })
  expect(again?.smsCode).toMatchObject({ attempt: 2, retry: 'resent' })
  clock.advance(11 * MINUTE)
  expect((await tasks.read({ id })).attention?.action).toBe('登录招聘网站')
})

it('keeps an application that began with a link on the board, under the names it gets', async () => {
  const { apiOf, signIn } = testServer()
  const token = await signIn('13712345678')
  const [tasks, positions] = [apiOf(taskCalls, token), apiOf(positionCalls, token)]
  const body = { url: 'https://campus.example/jobs/7' }
  const { id, positionId } = await tasks.create({ body })
  await expect(tasks.create({ body })).rejects.toThrow('已有进行中的投递')
  const another = await tasks.create({ body: { ...body, again: true } })
  expect(another).toMatchObject({ positionId })
  await tasks.edit({ id, body: { company: '青禾科技', jobPosition: '前端开发' } })
  const named = { id: positionId, companyName: '青禾科技', title: '前端开发', status: 'SCREENED' }
  expect(await positions.list()).toMatchObject([named])
})

it('asks before a job that was applied to gets a second application, at every door', async () => {
  const server = testServer()
  const token = await server.signIn()
  const [tasks, positions] = [server.apiOf(taskCalls, token), server.apiOf(positionCalls, token)]
  const url = 'https://campus.yuanshan.example/apply'
  const track = async (title: string) =>
    (await positions.track({ body: { title, companyName: '远山科技', url } })).id
  const [frontend, testing] = [await track('前端开发'), await track('测试开发')]
  const sent = await tasks.create({ body: { positionId: frontend } })
  server.tasks.update(server.store.tasks.find(sent.id)!, { status: 'SUCCEEDED' })

  const reason = '「远山科技 - 前端开发」已经投递过'
  await expect(tasks.create({ body: { url } })).rejects.toThrow(reason)
  const profileId = sent.profileId!
  const { register } = server.apiOf(desktopApplicationCalls, token)
  await expect(register({ body: { url, profileId } })).rejects.toMatchObject({ status: 409 })
  // Another job behind the employer's one entry is another application.
  const body = { tasks: [{ url }, { positionId: testing }, { url: 'https://haitang.example/1' }] }
  const { tasks: begun, rejected } = await tasks.createBatch({ body })
  expect(rejected).toMatchObject([{ url, reason, code: 'ALREADY_APPLYING' }])
  expect(begun.map(({ jobPosition }) => jobPosition)).toEqual(['测试开发', null])
  expect(await tasks.create({ body: { url, again: true } })).toMatchObject({ status: 'QUEUED' })
})

it('lets applications out of the queue in its order, whichever one looks first', async () => {
  const { apiOf, signIn, clock, store } = testServer()
  const tasks = apiOf(taskCalls, await signIn('13712345678'))
  const made: string[] = []
  const begun = new Set<string>()
  for (let step = 0; step < 400 && begun.size < 9; step++) {
    if (step % 13 === 0 && made.length < 9) {
      made.push((await tasks.create({ body: { url: `https://jobs${step}.example/` } })).id)
    }
    clock.advance(100)
    const isBegun = (id: string) => store.tasks.find(id)!.status !== 'QUEUED'
    made.filter(isBegun).forEach((id) => begun.add(id))
  }
  expect([...begun]).toEqual(made)
})
