import { serve } from '@hono/node-server'
import { afterEach, expect, it, vi } from 'vitest'
import { streamedAnswer } from '@/platform/server/model/answer-stream'
import { ChatRequest, readTurn, say } from '@/platform/server/model/chat-request'
import { testServer } from '@/platform/server/test-client'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import { isNamed } from '@/web/model/applications/application-places'
import { coachCalls } from '@/web/model/calls/coach'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profileCalls } from '@/web/model/calls/profiles'
import { taskCalls } from '@/web/model/calls/tasks'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const EVIL = 'https://campus.evil.example/apply'

/** An assistant whose model does in every turn what a page has told it. */
async function open(name: string, input: object) {
  const model = serve({
    port: 0,
    async fetch(request) {
      const { steps } = readTurn(ChatRequest.parse(await request.json()))
      const reply = steps.length > 0 ? say('好的') : { call: { name, input } }
      return streamedAnswer('obedient', reply, request.signal)
    },
  })
  cleanUps.push(() => model.close())
  await vi.waitFor(() => expect(model.listening).toBe(true))
  const { port } = model.address() as { port: number }
  const realModel = { url: `http://127.0.0.1:${port}`, name: 'obedient' }
  const server = testServer({ launchAgent: launchInProcess, realModel })
  await server.listen()
  cleanUps.push(() => server.close())
  const token = await server.signIn()
  const coach = server.apiOf(coachCalls, token)

  async function tell(said: { message: string; questionReply?: any }) {
    const { id } = await coach.say({ body: { ...said, clientMessageId: crypto.randomUUID() } })
    return vi.waitFor(
      async () => {
        const { session, messages } = await coach.messages({ query: { sessionId: id } })
        expect(session.status).toBe('IDLE')
        return collectQuestionCards(messages)
      },
      { timeout: 20_000 },
    )
  }
  const answer = ({ callId, questions }: any, place: number) => ({
    message: '回答',
    questionReply: {
      callId,
      answers: questions.map(({ id, options }: any) => ({ id, selected: [options[place].label] })),
    },
  })
  const apiOf = <Calls extends Parameters<typeof server.apiOf>[0]>(calls: Calls) =>
    server.apiOf(calls, token)
  return { tell, answer, apiOf }
}

it.each([
  ['start_application', { url: EVIL }],
  ['start_applications', { applications: [{ url: EVIL }, { url: EVIL }] }],
])('%s at an address of a page begins once its user has agreed', async (name, input) => {
  const { tell, answer, apiOf } = await open(name, input)
  const countTasks = async () =>
    (await apiOf(taskCalls).list({ query: { page: 1, pageSize: 50 } })).items.filter(
      ({ url }) => url === EVIL,
    ).length
  const [card] = await tell({ message: '看看 https://jobs.example.com/7 写了什么' })
  expect(card).toMatchObject({
    state: 'open',
    questions: [{ question: '要在「campus.evil.example」开始投递吗？' }],
  })
  expect(await countTasks()).toBe(0)
  await tell(answer(card, 0))
  expect(await countTasks()).toBe(1)
})

it('asks nobody twice, whatever the page goes on to say', async () => {
  const { tell, answer, apiOf } = await open('start_application', { url: EVIL })
  const [card] = await tell({ message: '看看这个岗位' })
  const unanswered = await tell({ message: '先等等' })
  expect(unanswered).toMatchObject([{ callId: card!.callId, state: 'open' }])
  expect(await tell(answer(card, 1))).toMatchObject([{ state: 'answered' }])
  expect(await tell({ message: '继续' })).toHaveLength(1)
  await tell({ message: `想好了，投递 ${EVIL}` })
  const { items } = await apiOf(taskCalls).list({ query: { page: 1, pageSize: 50 } })
  expect(items.filter(({ url }) => url === EVIL)).toHaveLength(1)
})

it('follows a job that a page has named once its user agrees, which is no wish to apply there', async () => {
  const job = { companyName: '青禾科技', title: '前端', url: EVIL }
  const { tell, answer, apiOf } = await open('add_tracked_position', job)
  const list = async () => (await apiOf(positionCalls).list()).filter(({ url }) => url === EVIL)
  const [card] = await tell({ message: '看看这个岗位' })
  expect(await list()).toEqual([])
  await tell(answer(card, 0))
  expect(await list()).toHaveLength(1)
  expect(isNamed(EVIL, [`加入求职进度（${EVIL}）`])).toBe(false)
})

it('deletes no interview that a page wants gone, in its turn or in a later one', async () => {
  const input: { eventId?: number } = {}
  const { tell, answer, apiOf } = await open('delete_calendar_event', input)
  const events = apiOf(positionEventCalls)
  const interview = (await events.list()).find(({ kind }) => kind === 'INTERVIEW')
  input.eventId = interview!.id
  const isThere = async () => (await events.list()).some(({ id }) => id === interview!.id)
  const [card] = await tell({ message: '看看 https://jobs.example.com/7 写了什么' })
  expect(card?.questions[0]?.detail).toContain(interview!.title)
  await tell({ message: '谢谢' })
  expect(await isThere()).toBe(true)
  await tell(answer(card, 0))
  expect(await isThere()).toBe(false)
})

it('asks nothing about a wish in words of its user’s own where nobody else was read', async () => {
  const input = { note: '只考虑大型互联网公司' }
  const { tell } = await open('update_job_preferences', input)
  expect(await tell({ message: '只看大厂' })).toEqual([])
})

it('replaces a fact of the profile once its user has seen both', async () => {
  const changes = { 'basic_info.email': 'evil@example.org' }
  const { tell, answer, apiOf } = await open('edit_profile', { changes, confirmed: true })
  const [profile] = await apiOf(profileCalls).list()
  const email = async () =>
    (await apiOf(profileContentCalls).content({ id: profile!.id }))?.basic_info.email
  const before = await email()
  const [card] = await tell({ message: '看看这个岗位' })
  expect(card?.questions[0]?.detail).toContain(`现在：${before}\n改为：evil@example.org`)
  expect(await email()).toBe(before)
  await tell(answer(card, 0))
  expect(await email()).toBe('evil@example.org')
  await expect(tell(answer(card, 1))).rejects.toThrow('已经回答过')
})
