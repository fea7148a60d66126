import { afterEach, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { findChromium } from '@/platform/chromium/run-chromium'
import { testServer } from '@/platform/server/test-client'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'
import { taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import type { ReviewAnswers } from '@/web/model/review-field'
import { questionsFor, sharedAnswer, START_DAY, START_DAY_LABEL } from './questions'

const soon = { timeout: 20_000, interval: 100 }
const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

async function sharedTask(password?: string) {
  const site = await startRecruitingSite()
  const chromium = findChromium(process.env.CHROMIUM)
  const server = testServer({ chromium, recruitingSite: site.address })
  cleanUps.push(
    () => site.stop(),
    () => server.close(),
  )
  await server.listen()
  const token = await server.signIn()
  const tasks = server.apiOf(taskCalls, token)
  const talk = server.apiOf(taskConversationCalls, token)
  const reviews = server.apiOf(taskReviewCalls, token)
  const { id } = await tasks.create({ body: { url: 'https://campus.example/jobs/7' } })
  const { url } = await reviews.createLink({ id, body: { ...(password && { password }) } })
  const link = url.split('/').at(-1)!
  /** The site knows its applicant from then on. */
  async function logIn() {
    const { front } = await server.browsers.reach(server.store.tasks.find(id)!)
    const cookie = { name: 'applicant', value: '13800138000', url: site.address }
    await front.page.send('Network.setCookie', cookie)
    const arrived = front.nextDocument(5000)
    front.page.tell('Page.navigate', { url: `${site.address}/apply/7` })
    await arrived
    await talk.say({ id, body: { message: '已完成' } })
  }
  /** Lets the agent work until all of it is so. */
  const reached = (expectAll: () => Promise<void>) =>
    vi.waitFor(async () => {
      server.clock.advance(5000)
      await expectAll()
    }, soon)
  return { site, server, tasks, talk, reviews, id, link, logIn, reached }
}

it('tells the agent only what helpers have submitted', () => {
  const round = (answer: string, submittedAt: string | null) => ({
    fields: questionsFor(''),
    answers: { [START_DAY]: answer },
    submittedAt,
  })
  const rounds = [round('可提前实习', '2026-12-31T08:00:00Z'), round('毕业后', null)]
  expect(sharedAnswer(rounds, START_DAY_LABEL)).toBe('可提前实习')
})

it(
  'asks holders of the link, shows them the page, and goes on with their answers',
  {
    timeout: 90_000,
  },
  async () => {
    const { site, server, tasks, talk, id, link, reviews, logIn, reached } =
      await sharedTask('open sesame')
    const guest = server.apiOf(taskShareCalls)
    await expect(guest.unlock({ token: link, body: {} })).rejects.toThrow('请输入访问密码')
    await expect(guest.unlock({ token: link, body: { password: 'guess' } })).rejects.toThrow(
      '访问密码不正确',
    )
    const { accessToken } = await guest.unlock({ token: link, body: { password: 'open sesame' } })
    const holder = server.apiOf(taskShareCalls, undefined, { 'X-Share-Access': accessToken })

    await reached(async () => {
      expect(await tasks.read({ id })).toMatchObject({ attention: { action: '登录招聘官网' } })
    })
    await logIn()
    await reached(async () => {
      expect((await holder.read({ token: link })).review.rounds).toHaveLength(1)
    })
    const { review } = await holder.read({ token: link })
    expect(review.materials).toMatchObject([{ version: 1, reason: 'blocked', complete: true }])
    const picture = await holder.asset({ token: link, assetId: review.materials[0]!.assets[0]!.id })
    expect(picture.size).toBeGreaterThan(5000)

    const roundId = review.rounds[0]!.id
    const save = (answers: ReviewAnswers) =>
      holder.draft({ token: link, body: { roundId, answers } })
    await save({ [START_DAY]: '可提前实习' })
    await expect(save({ unheard: 'of' })).rejects.toThrow('没有这一项资料')
    const saved = await save({ birthday: '2004-02-29' })
    await expect(
      holder.submit({ token: link, body: { roundId, revision: saved.revision - 1 } }),
    ).rejects.toThrow('资料已有更新')
    await holder.submit({ token: link, body: { roundId, revision: saved.revision } })
    await reached(async () => {
      expect(await tasks.read({ id })).toMatchObject({
        submissionConfirmation: { status: 'pending' },
      })
      expect(await reviews.read({ id })).toMatchObject({
        rounds: [{ state: 'submitted', delivery: 'delivered', resultMaterialVersion: 2 }],
        materials: [
          { version: 1 },
          {
            version: 2,
            reason: 'final',
            // Three pages of the form and the résumé.
            assets: [{ section: '第 1 页' }, {}, {}, { kind: 'attachment' }],
          },
        ],
      })
    })
    await holder.confirm({ token: link, body: { version: 2 } })
    const { submissionConfirmation } = await tasks.read({ id })
    const approval = { confirmationId: submissionConfirmation!.id, approved: true }
    await talk.confirmSubmission({ id, body: approval })
    await reached(async () => expect((await tasks.read({ id })).status).toBe('SUCCEEDED'))
    const fields = { name: '林一舟', start: '2027-03-01' }
    expect(site.record.applications).toMatchObject([{ fields }])

    await reviews.revokeLink({ id })
    await expect(holder.read({ token: link })).rejects.toThrow('分享链接已失效')
  },
)
