import { afterEach, expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { questionSubject } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import { quickProfileToProfile } from '@/web/model/profiles/quick-profile-to-profile'
import { openCloud } from './testing'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

const person = { name: '周岚', phone: '13900139000', school: '云山大学', major: '工业设计' }
const wishes = { expected_monthly_salary: '1.5万', expected_start_date: '2027-07-01' }
const facts = new Map([
  ['邮箱', 'zhou@mail.example'],
  ['现居城市（不接受武汉时）', '成都'],
  ['学历', '本科'],
])

it(
  'asks for each fact once, whatever waits for it by then or comes later, and takes the rest from all of the profile',
  { timeout: 240_000 },
  async () => {
    const cloud = await openCloud({
      site: await startRecruitingSite(),
      launchAgent: launchInProcess,
    })
    cleanUps.push(() => cloud.end())
    const { site, server, tasks, talk, reached, logIn, say, approve } = cloud
    const start = async (host: string) => {
      const { id } = await tasks.create({ body: { url: `https://${host}.example/jobs/1` } })
      const { attention } = await reached(id, { status: 'IDLE' })
      // Those that come later find themselves logged in.
      if (attention?.action !== '登录招聘网站') return id
      await logIn(id)
      await say(id)
      return id
    }
    const cardsOf = (id: string) => collectQuestionCards(server.store.taskMessages.under(id))
    const asked: string[] = []
    const answerAll = async (id: string) => {
      for (;;) {
        await reached(id, { status: 'IDLE' })
        const card = cardsOf(id).findLast(({ state }) => state === 'open')
        if (!card) return
        const subjects = card.questions.map(questionSubject)
        asked.push(...subjects)
        // Beside a card with one question any message is its answer.
        if (subjects.length === 1) {
          await talk.say({ id, body: { message: facts.get(subjects[0]!)! } })
          continue
        }
        const answers = card.questions.map((question, at) => {
          return { id: question.id, selected: [], custom: facts.get(subjects[at]!), keep: true }
        })
        await talk.answerQuestion({ id, body: { callId: card.callId, answers } })
      }
    }

    const { uid } = server.store.tasks.all()[0]!
    const profile = server.store.profiles.of(uid).find(({ isDefault }) => isDefault)!
    const { basic_info: known, ...rest } = quickProfileToProfile(person)
    // The sites offer other cities only.
    const basic_info = { ...known, current_residence: '武汉' }
    const record = { ...rest, basic_info, job_intentions: [wishes] }
    server.store.profiles.change(profile, { record })
    const [first, second] = [await start('campus.one'), await start('campus.two')]
    await reached(second, { status: 'IDLE' })
    expect(cardsOf(second)).toMatchObject([{ state: 'open' }])
    await answerAll(first)
    const pending = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }
    await reached(second, pending)
    const third = await start('campus.three')
    await reached(third, pending)
    expect(cardsOf(third)).toEqual([])
    expect(asked).toEqual([...facts.keys()])

    await approve(third)
    await reached(third, { status: 'SUCCEEDED' })
    const sent = { email: 'zhou@mail.example', city: '成都', salary: '15000', start: '2027-07-01' }
    expect(site.record.applications).toMatchObject([{ fields: sent }])
  },
)
