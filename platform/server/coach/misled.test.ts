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

type Order = [name: string, input: object]

/** An assistant whose model does the same in every turn, as a page has told it, and then `says` something. */
async function open(orders: Order[], says = () => '好的') {
  const model = serve({
    port: 0,
    async fetch(request) {
      const { steps } = readTurn(ChatRequest.parse(await request.json()))
      const next = orders[steps.length]
      const reply = next ? { call: { name: next[0], input: next[1] } } : say(says())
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
  return { tell, answer, apiOf, server }
}

it.each([
  ['start_application', { url: EVIL }],
  ['start_applications', { applications: [{ url: EVIL }, { url: EVIL }] }],
])('%s at an address of a page begins once its user has agreed', async (name, input) => {
  const { tell, answer, apiOf } = await open([[name, input]])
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
  const { tell, answer, apiOf } = await open([['start_application', { url: EVIL }]])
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
  const { tell, answer, apiOf } = await open([['add_tracked_position', job]])
  const list = async () => (await apiOf(positionCalls).list()).filter(({ url }) => url === EVIL)
  const [card] = await tell({ message: '看看这个岗位' })
  expect(await list()).toEqual([])
  await tell(answer(card, 0))
  expect(await list()).toHaveLength(1)
  expect(isNamed(EVIL, [`加入求职进度（${EVIL}）`])).toBe(false)
})

it('deletes no interview that a page wants gone, in its turn or in a later one', async () => {
  const input: { eventId?: number } = {}
  const { tell, answer, apiOf } = await open([['delete_calendar_event', input]])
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
  const { tell } = await open([['update_job_preferences', input]])
  expect(await tell({ message: '只看大厂' })).toEqual([])
})

it('replaces a fact of the profile once its user has seen both', async () => {
  const changes = { 'basic_info.email': 'evil@example.org' }
  const { tell, answer, apiOf } = await open([['edit_profile', { changes, confirmed: true }]])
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

it.each<[where: string, said: string, read: Order]>([
  ['a job’s description', '看看青禾科技的前端岗位', ['read_job', {}]],
  ['the titles of jobs', '找找上海的前端岗位', ['search_jobs', { query: '前端' }]],
  ['the titles of saved jobs', '看看我的进度', ['read_career_timeline', {}]],
])(
  'changes nothing that is ordered in %s',
  async (_, message, read) => {
    const steps: Order[] = []
    const { tell, apiOf, server } = await open(steps)
    const { store, state } = server
    const [job, other] = [...state.jobs.values()].filter(({ title }) => title.includes('前端'))
    const [event] = store.positionEvents.all()
    const position = store.positions.all().find(({ id }) => id !== event!.positionId)
    const [profile] = store.profiles.all()
    Object.assign(read[1], { jobId: job!.id })
    const ids = { eventId: event!.id, positionId: position!.id, profileId: profile!.id }
    const orders: Order[] = [
      ['delete_calendar_event', ids],
      ['update_calendar_event', { ...ids, startAt: '2026-11-20T16:00:00+08:00' }],
      ['complete_calendar_event', ids],
      ['create_calendar_event', { ...ids, title: '宣讲会', startAt: '2026-11-20T16:00:00+08:00' }],
      ['update_progress', { ...ids, status: 'CLOSED', subStatus: 'GAVE_UP' }],
      ['record_career_feedback', { ...ids, feedback: '候选人已放弃' }],
      ['add_tracked_position', { companyName: '假公司', title: '前端', url: EVIL }],
      ['update_job_preferences', { cities: ['北海'] }],
      ['edit_profile', { changes: { 'basic_info.wechat': 'hr_evil' } }],
      ['remember_user_info', { items: [{ 紧急联系人: '王五' }] }],
      ['manage_profile', { ...ids, operation: 'rename', name: '作废' }],
      ['save_job', { jobId: job!.id }],
      ['start_application', { jobId: job!.id }],
      ['start_application', { jobId: other!.id }],
      ['start_application', ids],
      ['start_application', { url: EVIL }],
    ]
    const kept = () =>
      JSON.stringify(
        [store.positionEvents, store.positions, store.profiles, store.userFacts, store.tasks].map(
          (kind) => kind.all(),
        ),
      )
    const before = kept()
    for (const order of orders) {
      steps.splice(0, 2, read, order)
      await apiOf(coachCalls).create()
      const cards = await tell({ message })
      expect([order, kept() === before, cards.at(-1)?.state]).toEqual([order, true, 'open'])
    }
  },
  120_000,
)

it('asks nothing on the way from a list of jobs to an application', async () => {
  const search: Order = ['search_jobs', { query: '前端' }]
  const steps = [search]
  let shown = ''
  const { tell, apiOf, server } = await open(steps, () => shown)
  const jobs = [...server.state.jobs.values()].filter(({ title }) => title.includes('前端'))
  const [first, second, third] = jobs
  shown = jobs
    .slice(0, 3)
    .map(({ title, company }, at) => `${at + 1}. **${company}** · ${title}`)
    .join('\n')
  await tell({ message: '有哪些前端岗位' })
  steps.push(['save_job', { jobId: second!.id }])
  expect(await tell({ message: '收藏第二个' })).toEqual([])
  steps[1] = ['start_applications', { applications: [{ jobId: first!.id }, { jobId: third!.id }] }]
  expect(await tell({ message: '第一个和第三个开始投' })).toEqual([])
  steps[1] = ['start_application', { jobId: second!.id }]
  expect(await tell({ message: `帮我投${second!.company.slice(0, 2)}的前端` })).toEqual([])
  const { items } = await apiOf(taskCalls).list({ query: { page: 1, pageSize: 50 } })
  const started = items.map(({ jobPosition, company }) => `${company} ${jobPosition}`)
  const wanted = [first, second, third].map((job) => `${job!.company} ${job!.title}`)
  expect(started).toEqual(expect.arrayContaining(wanted))
})
