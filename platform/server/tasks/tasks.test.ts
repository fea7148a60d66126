import { expect, it } from 'vitest'
import type { StreamMessage } from '@/platform/server/http/event-stream'
import { testServer } from '@/platform/server/test-client'
import { positionCalls } from '@/web/model/calls/positions'
import { taskCalls } from '@/web/model/calls/tasks'
import { ApplicationTask } from '@/web/model/task'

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
  expect(await read()).toMatchObject({ status: 'IDLE', attention: { action: '登录招聘官网' } })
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
