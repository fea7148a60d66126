import { afterEach, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { findChromium } from '@/platform/chromium/run-chromium'
import { testServer } from '@/platform/server/test-client'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'
import { taskCalls, taskConversationCalls } from '@/web/model/calls/tasks'
import { START_DAY } from './questions'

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
  return { server, token, tasks, talk, reviews, id, link }
}

it(
  'asks holders of the link, shows them the page, and goes on with their answers',
  {
    timeout: 90_000,
  },
  async () => {
    const { server, tasks, talk, id, link, reviews } = await sharedTask('open sesame')
    const guest = server.apiOf(taskShareCalls)
    await expect(guest.unlock({ token: link, body: {} })).rejects.toThrow('请输入访问密码')
    await expect(guest.unlock({ token: link, body: { password: 'guess' } })).rejects.toThrow(
      '访问密码不正确',
    )
    const { accessToken } = await guest.unlock({ token: link, body: { password: 'open sesame' } })
    const holder = server.apiOf(taskShareCalls, undefined, { 'X-Share-Access': accessToken })

    await vi.waitFor(async () => {
      server.clock.advance(5000)
      const { status, attention } = await tasks.read({ id })
      expect(status).toBe('IDLE')
      if (attention?.action === '登录招聘官网') await talk.say({ id, body: { message: '已完成' } })
      const { review } = await holder.read({ token: link })
      expect(review.rounds).toHaveLength(1)
    }, soon)
    const { review } = await holder.read({ token: link })
    expect(review.materials).toMatchObject([{ version: 1, reason: 'blocked', complete: true }])
    const picture = await holder.asset({ token: link, assetId: review.materials[0]!.assets[0]!.id })
    expect(picture.size).toBeGreaterThan(5000)

    const roundId = review.rounds[0]!.id
    const answers = { [START_DAY]: '可提前实习' }
    const saved = await holder.draft({ token: link, body: { roundId, answers } })
    await expect(
      holder.submit({ token: link, body: { roundId, revision: saved.revision - 1 } }),
    ).rejects.toThrow('资料已有更新')
    await holder.submit({ token: link, body: { roundId, revision: saved.revision } })
    await vi.waitFor(async () => {
      server.clock.advance(5000)
      expect(await tasks.read({ id })).toMatchObject({
        submissionConfirmation: { status: 'pending' },
      })
      expect(await reviews.read({ id })).toMatchObject({
        rounds: [{ state: 'submitted', delivery: 'delivered', resultMaterialVersion: 2 }],
        materials: [{ version: 1 }, { version: 2, reason: 'final' }],
      })
    }, soon)
    await holder.confirm({ token: link, body: { version: 2 } })

    await reviews.revokeLink({ id })
    await expect(holder.read({ token: link })).rejects.toThrow('分享链接已失效')
  },
)
