import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import type { LocalServerOptions } from '@/platform/server/local-server'
import { testServer } from '@/platform/server/test-client'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { COACH_IDLE_MS } from '@/web/model/agents/coach'
import { coachCalls } from '@/web/model/calls/coach'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

async function open(options: LocalServerOptions = {}) {
  const server = testServer({ launchAgent: launchInProcess, ...options })
  await server.listen()
  cleanUps.push(() => server.close())
  const coach = server.apiOf(coachCalls, await server.signIn())
  const textsOf = async (sessionId?: string) => {
    const { messages } = await coach.messages({ query: { ...(sessionId && { sessionId }) } })
    return messages.flatMap(({ role, content }) =>
      content.type === 'text' ? [`${role}: ${content.text}`] : [],
    )
  }
  const say = (message: string, more: { sessionId?: string; clientMessageId?: string } = {}) =>
    coach.say({ body: { message, clientMessageId: crypto.randomUUID(), ...more } })
  const rests = (id: string) =>
    vi.waitFor(
      async () => {
        const { session } = await coach.messages({ query: { sessionId: id } })
        expect(session.status).toBe('IDLE')
        return session
      },
      { timeout: 20_000 },
    )
  return { server, coach, say, rests, textsOf }
}

it('answers in the current conversation, which is named after what was said first', async () => {
  const { coach, say, rests, textsOf } = await open()
  const { session } = await coach.messages()
  expect((await coach.sessions()).sessions).toEqual([])
  expect(await say('谢谢')).toMatchObject({ id: session.id, status: 'RUNNING', title: '谢谢' })
  await rests(session.id)
  expect(await textsOf()).toEqual(['user: 谢谢', 'assistant: 不客气，祝你求职顺利！'])
  expect((await coach.sessions()).sessions).toMatchObject([{ id: session.id }])
})

it('says once what is sent again after a lost answer', async () => {
  const { say, rests, textsOf } = await open()
  const clientMessageId = crypto.randomUUID()
  const { id } = await say('谢谢', { clientMessageId })
  await rests(id)
  expect(await say('谢谢', { clientMessageId })).toMatchObject({ id, status: 'IDLE' })
  expect(await textsOf()).toHaveLength(2)
})

it('begins a new conversation after five idle hours and keeps the old one', async () => {
  const { server, coach, say, rests, textsOf } = await open()
  const { id } = await say('谢谢')
  await rests(id)
  server.clock.advance(COACH_IDLE_MS - 1)
  expect((await coach.messages()).session.id).toBe(id)
  server.clock.advance(1)
  const { session, messages } = await coach.messages()
  expect(session.id).not.toBe(id)
  expect(messages).toEqual([])
  // Whoever still looks at the old one is led on, too.
  expect((await say('你好', { sessionId: id })).id).toBe(session.id)
  expect(await textsOf(id)).toHaveLength(2)
})

it('stops at once and keeps what was written by then', async () => {
  const { server, coach, say, textsOf } = await open()
  const { id } = await say('面试怎么准备')
  const deltas = vi.spyOn(server.events, 'push')
  const isWriting = () => deltas.mock.calls.some(([, push]) => push.event === 'message.delta')
  await vi.waitFor(() => expect(isWriting()).toBe(true), { timeout: 20_000 })
  expect(await coach.stop({ query: { sessionId: id } })).toMatchObject({ status: 'IDLE' })
  const [, reply = ''] = await textsOf()
  expect(reply).toMatch(/^assistant: 可以按/)
  expect(reply).not.toContain('模拟一遍')
  await say('谢谢')
  await vi.waitFor(async () => expect((await textsOf()).at(-1)).toContain('不客气'), 20_000)
})

it('says that it was stopped where it had not begun to answer', async () => {
  const { coach, say, textsOf } = await open()
  const { id } = await say('面试怎么准备')
  await coach.stop({ query: { sessionId: id } })
  expect(await textsOf()).toEqual(['user: 面试怎么准备', 'assistant: 已按你的要求停止。'])
})

it('hears what is said while it works', async () => {
  const { say, rests, textsOf } = await open()
  const { id } = await say('面试怎么准备')
  await say('谢谢')
  await vi.waitFor(async () => expect((await textsOf()).at(-1)).toContain('不客气'), 20_000)
  await rests(id)
  expect(await textsOf()).toHaveLength(4)
})

it('says after a restart what became of the message it was at', async () => {
  const data = mkdtempSync(join(tmpdir(), 'lanzhou-coach-'))
  cleanUps.push(() => rmSync(data, { recursive: true }))
  const first = testServer({ data, launchAgent: () => ({ post() {}, end() {} }) })
  const body = { message: '推荐岗位', clientMessageId: crypto.randomUUID() }
  const { id, status } = await first.apiOf(coachCalls, await first.signIn()).say({ body })
  expect(status).toBe('RUNNING')
  await first.close()
  const { coach } = await open({ data })
  expect((await coach.messages()).session).toMatchObject({
    id,
    status: 'IDLE',
    error: expect.stringContaining('重新发送'),
  })
})

it('asks in words which job is meant, and starts the application in the cloud', async () => {
  const { server, say, rests, textsOf } = await open()
  const { id } = await say('帮我投递一个岗位')
  await rests(id)
  const asked = (await textsOf()).at(-1)!
  expect(asked).toContain('要投递哪个岗位？')
  const [, title, company] = /^2\. (.+) · ([^（]+)/m.exec(asked)!
  await say('第二个')
  await rests(id)
  expect((await textsOf()).at(-1)).toContain('投递任务已经启动')
  const tasks = server.store.tasks.all().filter((task) => task.jobPosition === title)
  expect(tasks.filter((task) => task.company === company)).toMatchObject([{ status: 'QUEUED' }])

  await say('帮我投递一个岗位')
  await rests(id)
  await say('第二个')
  await rests(id)
  expect((await textsOf()).at(-1)).toMatch(/没有启动：「.+」已有进行中的投递/)
})

it.each([
  ['根据我的档案，帮我找合适的岗位', '找到这些在招岗位'],
  ['检查我的档案还有哪些需要补充', '完整度'],
  ['看看投递进度，下一步该做什么', '个投递还在进行'],
  ['看看这周的面试和待办，有没有时间冲突', '接下来七天'],
  ['帮我找前端岗位', '找到这些在招岗位'],
  ['把邮箱改成 new@example.com', '已更新当前档案：邮箱改为 new@example.com'],
])('does what is offered: %s', async (text, expected) => {
  const { say, rests, textsOf } = await open()
  await rests((await say(text)).id)
  expect((await textsOf()).at(-1)).toContain(expected)
})

it('reads long conversations from their end, and nobody else’s', async () => {
  const { server, coach, say, rests } = await open()
  const { id } = await say('谢谢')
  await rests(id)
  const session = server.store.coachSessions.find(id)!
  for (let number = 0; number < 70; number++) {
    const content = { type: 'text', text: `${number}` } as const
    server.coach.sessions.keep(session, {
      id: `m${number}`,
      role: 'user',
      content,
      createdAt: new Date(),
    })
  }
  const latest = await coach.messages()
  expect(latest).toMatchObject({ hasMore: true, messages: { length: 60 } })
  const before = latest.messages[0]!.id
  const older = await coach.messages({ query: { before, sessionId: id } })
  expect(older).toMatchObject({ hasMore: false, messages: { length: 12 } })
  const stranger = server.apiOf(coachCalls, await server.signIn('13900139000'))
  await expect(stranger.messages({ query: { sessionId: id } })).rejects.toThrow('对话不存在')
  await expect(stranger.stop({ query: { sessionId: id } })).rejects.toThrow('对话不存在')
})
