import { afterEach, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { openCloud, soon } from '@/platform/server/task-agent/testing'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'
import type { ReviewAnswers } from '@/web/model/reviews/review-field'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

async function sharedTask(password?: string) {
  const cloud = await openCloud({
    site: await startRecruitingSite(),
    launchAgent: launchInProcess,
  })
  cleanUps.push(() => cloud.end())
  const { server, tasks, token } = cloud
  const reviews = server.apiOf(taskReviewCalls, token)
  const { id } = await tasks.create({ body: { url: 'https://campus.example/jobs/1' } })
  const { url } = await reviews.createLink({ id, body: { ...(password && { password }) } })
  return { ...cloud, reviews, id, link: url.split('/').at(-1)! }
}

it(
  'asks holders of the link for what the form lacks, shows them its pages, and goes on with their answers',
  { timeout: 240_000 },
  async () => {
    const { site, server, tasks, id, link, reviews, logIn, say, reached, approve } =
      await sharedTask('open sesame')
    const guest = server.apiOf(taskShareCalls)
    await expect(guest.unlock({ token: link, body: {} })).rejects.toThrow('请输入访问密码')
    await expect(guest.unlock({ token: link, body: { password: 'guess' } })).rejects.toThrow(
      '访问密码不正确',
    )
    const { accessToken } = await guest.unlock({ token: link, body: { password: 'open sesame' } })
    const holder = server.apiOf(taskShareCalls, undefined, { 'X-Share-Access': accessToken })
    const read = async () => (await holder.read({ token: link })).review

    await reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
    expect(await read()).toMatchObject({ rounds: [], materials: [] })
    await logIn(id)
    await say(id)
    const review = await vi.waitFor(async () => {
      const now = await read()
      expect(now.rounds).toHaveLength(1)
      return now
    }, soon)
    const asked = [{ label: '可到岗日期', kind: 'date' }, { label: '期望月薪（元）' }, {}]
    expect(review.rounds[0]).toMatchObject({ fields: asked })
    // Three pages of the form and the résumé.
    const assets = [{ section: '第 1 页' }, {}, {}, { kind: 'attachment' }]
    expect(review.materials).toMatchObject([{ version: 1, reason: 'final', assets }])
    const picture = await holder.asset({ token: link, assetId: review.materials[0]!.assets[0]!.id })
    expect(picture.size).toBeGreaterThan(5000)

    const { id: roundId, fields } = review.rounds[0]!
    const save = (answers: ReviewAnswers) =>
      holder.draft({ token: link, body: { roundId, answers } })
    await expect(save({ unheard: 'of' })).rejects.toThrow('没有这一项资料')
    const saved = await save({ [fields[0]!.id]: '2027-03-01' })
    await expect(
      holder.submit({ token: link, body: { roundId, revision: saved.revision - 1 } }),
    ).rejects.toThrow('资料已有更新')
    await holder.submit({ token: link, body: { roundId, revision: saved.revision } })
    await vi.waitFor(async () => {
      server.clock.advance(1000)
      expect(await reviews.read({ id })).toMatchObject({
        rounds: [{ state: 'submitted', delivery: 'delivered', resultMaterialVersion: 2 }],
        materials: [{ version: 1 }, { version: 2, reason: 'final' }],
      })
    }, soon)
    await holder.confirm({ token: link, body: { version: 2 } })
    expect((await tasks.read({ id })).submissionConfirmation?.summary).toContain('2027-03-01')
    await approve(id)
    await reached(id, { status: 'SUCCEEDED' })
    const sent = { name: '林一舟', start: '2027-03-01' }
    expect(site.record.applications).toMatchObject([{ fields: sent }])

    await reviews.revokeLink({ id, body: {} })
    await expect(holder.read({ token: link })).rejects.toThrow('分享链接已失效')
  },
)

it(
  'shows helpers what the agent asks its user, and keeps their answers when the form is filled in anew',
  { timeout: 180_000 },
  async () => {
    const { server, id, link, logIn, say, reached } = await sharedTask()
    const profile = server.store.profiles.find(server.store.tasks.find(id)!.profileId!)!
    const { email: _, current_residence: __, gender: ___, ...person } = profile.record!.basic_info
    const record = { ...profile.record!, basic_info: person }
    server.store.profiles.change(profile, { record })
    const { accessToken } = await server.apiOf(taskShareCalls).unlock({ token: link, body: {} })
    const holder = server.apiOf(taskShareCalls, undefined, { 'X-Share-Access': accessToken })
    await reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
    await logIn(id)
    await say(id)
    const round = await vi.waitFor(async () => {
      const { review } = await holder.read({ token: link })
      expect(review.rounds).toHaveLength(1)
      return review.rounds[0]!
    }, soon)
    const {
      邮箱: email,
      性别: sex,
      现居城市: city,
    } = Object.fromEntries(round.fields.map((field) => [field.label, field]))
    expect(city?.options.map(({ value }) => value)).toContain('成都')
    const hand = async (roundId: string, answers: ReviewAnswers) => {
      const { revision } = await holder.draft({ token: link, body: { roundId, answers } })
      await holder.submit({ token: link, body: { roundId, revision } })
    }
    await hand(round.id, { [email!.id]: 'teacher@mail.example', [sex!.id]: '女' })
    const rest = await vi.waitFor(async () => {
      server.clock.advance(1000)
      const { review } = await holder.read({ token: link })
      expect(review.rounds[1]?.fields.map(({ label }) => label)).toEqual(['现居城市'])
      return review.rounds[1]!
    }, soon)
    await hand(rest.id, { [rest.fields[0]!.id]: '成都' })

    const card = { status: 'IDLE', submissionConfirmation: { status: 'pending' } }
    const filledIn = '邮箱：teacher@mail.example\n性别：女\n出生日期：2004-09-18\n现居城市：成都'
    const first = await reached(id, card)
    expect(first.submissionConfirmation!.summary).toContain(filledIn)
    await server.browsers.release(id)
    await say(id, '期望月薪改成9000')
    const again = `${filledIn}\n\n【第 2 页】`
    const second = await reached(id, card)
    expect(second.submissionConfirmation!.id).not.toBe(first.submissionConfirmation!.id)
    expect(second.submissionConfirmation!.summary).toContain(again)
    expect(second.submissionConfirmation!.summary).toContain('期望月薪（元）：9000')
  },
)

it('puts a file of a helper into the field that asked for it', { timeout: 180_000 }, async () => {
  const { site, server, id, link, logIn, say, reached, approve, inPage } = await sharedTask()
  const { uid, profileId } = server.store.tasks.find(id)!
  // Another file of the account is called the same.
  const name = '补充.pdf'
  for (const material of server.store.materials.of(uid)) {
    if (material.type === 'resume') server.store.materials.drop(material)
    else server.store.materials.change(material, { name, profileIds: [profileId!] })
  }
  const { accessToken } = await server.apiOf(taskShareCalls).unlock({ token: link, body: {} })
  const holder = server.apiOf(taskShareCalls, undefined, { 'X-Share-Access': accessToken })
  await reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
  await logIn(id)
  await say(id)
  const round = await vi.waitFor(async () => {
    server.clock.advance(1000)
    const { review } = await holder.read({ token: link })
    expect(review.rounds[0]?.fields.map(({ label }) => label)).toContain('简历附件')
    return review.rounds[0]!
  }, soon)
  const { id: fieldId, kind } = round.fields.find(({ label }) => label === '简历附件')!
  expect(kind).toBe('file')
  const data = Buffer.from('of a helper').toString('base64')
  const file = { roundId: round.id, fieldId, name, mime: 'application/pdf', data }
  const answer = await holder.upload({ token: link, body: file })
  const answers = { [fieldId]: answer }
  const { revision } = await holder.draft({ token: link, body: { roundId: round.id, answers } })
  await holder.submit({ token: link, body: { roundId: round.id, revision } })

  const card = { submissionConfirmation: { status: 'pending' } }
  expect((await reached(id, card)).submissionConfirmation?.summary).toContain(`附件：${name}\n`)
  await vi.waitFor(async () => {
    const { materials } = (await holder.read({ token: link })).review
    expect(materials.at(-1)?.assets.at(-1)).toMatchObject({ kind: 'attachment', name })
  }, soon)
  const inField = `document.querySelector('input[type=file]').files[0].text()`
  expect(await inPage(id, inField)).toBe('of a helper')
  await approve(id)
  await reached(id, { status: 'SUCCEEDED' })
  expect(site.record.applications).toMatchObject([{ fields: { resume: name } }])
})
