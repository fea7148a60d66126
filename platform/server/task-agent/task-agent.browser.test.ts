import { afterEach, expect, it } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { openCloud } from './testing'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

async function open() {
  const cloud = await openCloud({
    site: await startRecruitingSite(),
    launchAgent: launchInProcess,
  })
  cleanUps.push(() => cloud.end())
  return cloud
}

it(
  'lets a site in by a code that only its user and the page see',
  { timeout: 180_000 },
  async () => {
    const { site, server, tasks, talk, say, reached } = await open()
    const { id } = await tasks.create({
      body: { url: 'https://campus.chizhu-semi.example/jobs/1' },
    })
    const asked = await reached(id, { status: 'IDLE', attention: { smsCode: { attempt: 1 } } })
    const body = { attentionId: asked.attention!.id, code: '0000' }
    await talk.submitSmsCode({ id, body })
    const again = { smsCode: { attempt: 2, retry: 'wrong_code' } }
    await reached(id, { status: 'IDLE', attention: again })
    const code = site.puzzles()!.code!
    await say(id, `您的验证码是 ${code}，请勿泄露`)
    await reached(id, { submissionConfirmation: { status: 'pending' } })
    expect(site.record.logins).toEqual(['13800138000'])
    const told = server.store.taskMessages.under(id).map(({ content }) => JSON.stringify(content))
    expect(told.join()).not.toContain(code)
  },
)

it(
  'has a code sent anew when the page that waited for it has gone',
  { timeout: 180_000 },
  async () => {
    const { server, tasks, talk, reached } = await open()
    const url = 'https://campus.chizhu-semi.example/jobs/1'
    const { id } = await tasks.create({ body: { url } })
    const asked = await reached(id, { status: 'IDLE', attention: { smsCode: { attempt: 1 } } })
    await server.browsers.release(id)
    await talk.submitSmsCode({ id, body: { attentionId: asked.attention!.id, code: '123456' } })
    const { attention } = await reached(id, { status: 'IDLE', attention: { smsCode: {} } })
    expect(attention!.smsCode).toMatchObject({ attempt: 2, retry: 'resent' })
  },
)

it(
  'goes on with one login wherever its site keeps others waiting for theirs',
  { timeout: 180_000 },
  async () => {
    const { site, tasks, logIn, say, reached } = await open()
    const start = async (url: string) => (await tasks.create({ body: { url } })).id
    const byPassword = await start('https://campus.one.example/jobs/1')
    const byCode = await start('https://campus.chizhu-semi.example/jobs/3')
    for (const id of [byPassword, byCode]) {
      await reached(id, { status: 'IDLE', attention: { kind: 'action' } })
    }
    await logIn(byPassword)
    await say(byPassword)
    for (const id of [byPassword, byCode]) {
      await reached(id, { status: 'IDLE', submissionConfirmation: { status: 'pending' } })
    }
    expect(site.record.logins).toEqual(['13800138000'])
  },
)

it('goes on elsewhere with a login by SMS, too', { timeout: 180_000 }, async () => {
  const { site, tasks, talk, reached } = await open()
  const start = async (url: string) => (await tasks.create({ body: { url } })).id
  const byPassword = await start('https://campus.one.example/jobs/1')
  await reached(byPassword, { status: 'IDLE', attention: { kind: 'action' } })
  const byCode = await start('https://campus.chizhu-semi.example/jobs/3')
  const { attention } = await reached(byCode, { status: 'IDLE', attention: { smsCode: {} } })
  const body = { attentionId: attention!.id, code: site.puzzles()!.code! }
  await talk.submitSmsCode({ id: byCode, body })
  for (const id of [byCode, byPassword]) {
    await reached(id, { status: 'IDLE', submissionConfirmation: { status: 'pending' } })
  }
  expect(site.record.logins).toEqual(['13800138000'])
})

it(
  'goes on where the sample account seems to be: logged in, with a form to fill in anew',
  { timeout: 180_000 },
  async () => {
    const { site, tasks, approve, reached } = await open()
    const { items } = await tasks.list({ query: { page: 1, pageSize: 20, status: 'IDLE' } })
    const { id, submissionConfirmation: told } = items.find((task) => task.submissionConfirmation)!
    expect(told!.consequences).toContain('填好的内容没有保留')
    await approve(id)
    const { submissionConfirmation } = await reached(id, {
      status: 'IDLE',
      submissionConfirmation: { status: 'pending' },
    })
    expect(submissionConfirmation!.summary).toContain('附件：林一舟-前端开发.pdf')
    expect(site.record).toMatchObject({ applications: [] })
  },
)
