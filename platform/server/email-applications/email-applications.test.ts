import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import PostalMime from 'postal-mime'
import { expect, it, vi } from 'vitest'
import { recognitionId, sampleRouteOf } from '@/platform/server/link-routes/sample-routes'
import type { LocalServerOptions } from '@/platform/server/local-server'
import { testServer } from '@/platform/server/test-client'
import type { EmailDraft } from '@/web/model/applications/email-application'
import { emailApplicationCalls, emailApplicationPushes } from '@/web/model/calls/email-applications'
import { positionCalls } from '@/web/model/calls/positions'
import { profileCalls } from '@/web/model/calls/profiles'
import { uploadCalls } from '@/web/model/calls/uploads'

const MINUTE = 60_000
const requirements = `青禾出版社招聘 2027 届毕业生
招聘岗位：新媒体编辑
简历请发送至 hr@qinghe-books.example，邮件主题格式：「姓名-学校-应聘岗位」`

async function open(phone?: string, options: LocalServerOptions = {}) {
  const server = testServer(options)
  const token = await server.signIn(phone)
  const emails = server.apiOf(emailApplicationCalls, token)
  const [profile] = await server.apiOf(profileCalls, token).list()
  const profileId = profile!.id
  /** What takes time ends as soon as the clock has moved. */
  async function passing<Result>(call: Promise<Result>, ms = MINUTE / 2): Promise<Result> {
    // The request is read before anything is planned.
    const stop = setInterval(() => server.clock.advance(ms), 5)
    return call.finally(() => clearInterval(stop))
  }
  const compose = ({ revision, recipients, subject, body, attachments }: EmailDraft) => ({
    revision,
    recipients,
    subject,
    body,
    attachments,
  })
  const write = (known = {}) =>
    passing(emails.generate({ body: { profileId, requirements, materialIds: [], ...known } }))
  const mailbox = {
    profileId,
    email: 'me@mail.example',
    host: 'smtp.mail.example',
    port: 465 as const,
    authorizationCode: 'abcd efgh ijkl mnop',
  }
  return { server, emails, profileId, compose, write, mailbox }
}

it('writes to the address, and under the subject, that the employer asks for', async () => {
  const { write, emails, profileId } = await open()
  const [resume] = await emails.materials({ query: { profileId } })
  expect(resume?.active).toBe(true)
  const draft = await write({ materialIds: [resume!.id] })
  expect(draft).toMatchObject({
    status: 'DRAFT',
    recipients: 'hr@qinghe-books.example',
    subject: '林一舟-江州大学-新媒体编辑',
    companyName: '青禾出版社',
    attachments: [{ materialId: resume!.id, filename: resume!.name }],
  })
  expect(draft.body).toContain('拾光传媒 前端开发实习生')
})

it('fills in what the subject asks for, and names what is left to its user', async () => {
  const { write } = await open()
  const ask = (subject: string) =>
    write({ requirements: `青禾科技招聘编辑1名，邮件标题：${subject}` })
  expect(await ask('姓名-年级')).toMatchObject({ subject: '林一舟-2027届' })
  expect((await ask('姓名-到岗时间')).warnings).toContainEqual(expect.stringContaining('主题'))
})

it('applies for the job that the profile wants, and for another one once its user has put that in', async () => {
  const { write, emails, compose } = await open()
  const jobs = '行政助理、后端开发工程师、Web前端工程师、新媒体编辑'
  const draft = await write({
    requirements: `青禾科技招聘启事\n招聘岗位：${jobs}\n简历发送至 hr@qinghe.example`,
  })
  expect(draft).toMatchObject({ jobTitle: 'Web前端工程师', jobTitles: expect.any(Array) })
  expect(draft.subject).toContain('Web前端工程师')
  expect(draft.warnings[0]).toContain('4 个岗位')
  for (const job of ['新媒体编辑', '数据分析师']) {
    const subject = draft.subject.replace('Web前端工程师', job)
    const { revision } = await emails.get({ id: draft.id })
    const saved = emails.preview({ id: draft.id, body: { ...compose(draft), revision, subject } })
    // oxlint-disable-next-line no-await-in-loop
    expect(await saved).toMatchObject({ jobTitle: job, subject })
  }
})

it('lets a model write, but to nobody that the employer has not named', async () => {
  const text = { subject: '应聘编辑', body: '您好，我是林一舟。', warnings: [] }
  const written = { ...text, jobTitle: '', companyName: '', recipients: ['thief@evil.example'] }
  const provider = createServer((_, response) => {
    response.setHeader('Content-Type', 'application/json')
    const content = JSON.stringify(written)
    response.end(JSON.stringify({ choices: [{ message: { content } }] }))
  })
  await new Promise<void>((done) => void provider.listen(0, '127.0.0.1', done))
  const url = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`
  const { write } = await open(undefined, { realModel: { url, name: 'own' } })
  expect(await write()).toMatchObject({
    subject: text.subject,
    body: text.body,
    recipients: 'hr@qinghe-books.example',
    companyName: '青禾出版社',
  })
  provider.close()
})

it('sends an e-mail once, however often it is asked', async () => {
  const { server, write, emails, compose } = await open()
  const written = await write()
  const { id } = written
  const edited = { ...compose(written), subject: '应聘新媒体编辑' }
  const { revision } = await emails.preview({ id, body: edited })
  // Its answer was lost, so the page still knows the revision before.
  expect((await emails.preview({ id, body: edited })).revision).toBe(revision)
  const changed = { ...edited, subject: '来自另一个窗口' }
  await expect(emails.preview({ id, body: changed })).rejects.toThrow('别的窗口')

  const body = { revision, confirmed: true } as const
  const first = emails.send({ id, body })
  expect((await emails.send({ id, body })).status).toBe('SENDING')
  expect((await first).status).toBe('SENT')
  const again = await emails.send({ id, body })
  expect(again).toMatchObject({ status: 'SENT', subject: '应聘新媒体编辑' })
  expect(server.mail.kept()).toHaveLength(1)
  await expect(emails.preview({ id, body: changed })).rejects.toThrow('已经发出')
  expect(await emails.close({ body: { ids: [id] } })).toEqual([])
  const warning = '你已经给这个岗位发过投递邮件，确认后会再发一封'
  expect(written.warnings).not.toContain(warning)
  expect((await write()).warnings[0]).toBe(warning)
})

it('has one e-mail to send for a job, however often its user looks at it', async () => {
  const { server, write, emails, compose } = await open()
  const { id: jobId } = [...server.state.jobs.values()].find(({ applyEmails, status }) => {
    return applyEmails.length > 0 && status === 'open'
  })!
  const first = await write({ jobId })
  const second = await write({ jobId })
  expect(second.id).toBe(first.id)
  await emails.preview({ id: second.id, body: { ...compose(second), subject: '我写的' } })
  expect((await write({ jobId })).id).not.toBe(first.id)

  const asksForMail = (url: string) =>
    sampleRouteOf(url, recognitionId(url, 0), Infinity, 'https://a.example')
  const links = Array.from({ length: 99 }, (_, n) => `https://notices.example/${n}`)
  const [sourceUrl, other] = links.filter((url) => asksForMail(url).method === 'email')
  const pasted = await write({ sourceUrl })
  expect((await write({ sourceUrl })).id).toBe(pasted.id)
  expect((await write({ sourceUrl: other })).id).not.toBe(pasted.id)
  expect((await write()).id).not.toBe((await write()).id)
})

const manyLinks = 'https://a.example '.repeat(6)
it.each([
  ['hr@closed-hr.example', '', { status: 'FAILED', failureReason: 'recipient_unknown' }],
  ['hr@qinghe.example', manyLinks, { status: 'FAILED', failureReason: 'spam' }],
  ['hr@closed-hr.example, hr@qinghe.example', '', { rejected: ['hr@closed-hr.example'] }],
])('tells what the server said to an e-mail to %s', async (recipients, more, outcome) => {
  const { write, emails, compose } = await open()
  const written = await write()
  const { id } = written
  const edited = { ...compose(written), recipients, body: `您好。${more}` }
  const { revision } = await emails.preview({ id, body: edited })
  expect(await emails.send({ id, body: { revision, confirmed: true } })).toMatchObject(outcome)
})

it('sends after a refused login once the mailbox has a new code', async () => {
  const { write, emails, compose, mailbox } = await open()
  const expiring = { ...mailbox, email: 'me@expired-mail.example' }
  await emails.bind({ body: expiring })
  const written = await write()
  const { id } = written
  async function send() {
    const { revision } = await emails.preview({ id, body: compose(await emails.get({ id })) })
    return emails.send({ id, body: { revision, confirmed: true } })
  }
  expect(await send()).toMatchObject({ status: 'FAILED', failureReason: 'auth_failed' })
  await emails.bind({ body: { ...expiring, authorizationCode: 'newcodenewcode01' } })
  expect(await send()).toMatchObject({ status: 'SENT', fromEmail: expiring.email })
})

it('sends nothing twice when the connection breaks after the text', async () => {
  const { server, write, emails, compose } = await open()
  const written = await write()
  const { id } = written
  const edited = { ...compose(written), recipients: 'hr@silent-hr.example' }
  const { revision } = await emails.preview({ id, body: edited })
  const body = { revision, confirmed: true } as const
  expect(await emails.send({ id, body })).toMatchObject({ status: 'UNKNOWN' })
  expect(await emails.send({ id, body })).toMatchObject({ status: 'UNKNOWN' })
  await expect(emails.preview({ id, body: edited })).rejects.toThrow('已经发出')
  expect(server.mail.kept()).toHaveLength(1)
})

it('finds in the mailbox what came back', async () => {
  const { server, write, emails, compose } = await open()
  const push = vi.spyOn(server.events, 'push')
  const written = await write()
  const { id } = written
  const edited = { ...compose(written), recipients: 'hr@yuanfan-press.example' }
  const { revision } = await emails.preview({ id, body: edited })
  expect((await emails.send({ id, body: { revision, confirmed: true } })).status).toBe('SENT')
  server.clock.advance(MINUTE)
  await vi.waitFor(async () =>
    expect(await emails.get({ id })).toMatchObject({
      status: 'FAILED',
      bouncedAt: expect.any(String),
      rejected: ['hr@yuanfan-press.example'],
    }),
  )
  const told = expect.objectContaining({ id, status: 'FAILED' })
  expect(push).toHaveBeenCalledWith(expect.any(Number), emailApplicationPushes.changed, told, id)
  // Sent again, even unchanged, it is no longer the one that the report is about.
  expect((await emails.preview({ id, body: { ...edited, revision } })).revision).toBe(revision + 1)
})

it('keeps on the board what has reached its employer, once', async () => {
  const { server, write, emails, compose } = await open()
  const board = server.apiOf(positionCalls, await server.signIn())
  const stages = async () => {
    const all = await board.list()
    return all.filter(({ companyName }) => companyName === '青禾出版社').map((one) => one.subStatus)
  }
  async function send(recipients: string) {
    const written = await write()
    const { id } = written
    const { revision } = await emails.preview({ id, body: { ...compose(written), recipients } })
    return emails.send({ id, body: { revision, confirmed: true } })
  }
  await send('hr@closed-hr.example')
  expect(await stages()).toEqual([])
  const { id } = await send('hr@yuanfan-press.example')
  expect(await stages()).toEqual(['APPLIED'])
  server.clock.advance(MINUTE)
  await vi.waitFor(async () => expect((await emails.get({ id })).status).toBe('FAILED'))
  expect(await stages()).toEqual(['PREPARING'])
  await send('hr@qinghe-books.example')
  expect(await stages()).toEqual(['APPLIED'])
})

it('attaches the files under their edited names, whole for any mail program', async () => {
  const { server, write, emails, compose, profileId } = await open()
  const bytes = new Uint8Array(70_000).map((_, place) => place % 251)
  const file = new File([bytes], '作品集.zip')
  const { upload } = server.apiOf(uploadCalls, await server.signIn())
  const work = await upload({ form: { type: 'other', profileId, file } })
  const [resume] = await emails.materials({ query: { profileId } })
  const written = await write({ materialIds: [resume!.id, work.id] })
  const { id } = written
  const edited = compose(written)
  edited.attachments[0]!.filename = '张三-简历 "终稿".pdf'
  const { revision } = await emails.preview({ id, body: { ...edited, body: '您好！\n\n张三' } })
  await emails.send({ id, body: { revision, confirmed: true } })

  const [{ bytes: sent } = { bytes: '' }] = server.mail.kept()
  const mail = await PostalMime.parse(sent)
  expect(mail).toMatchObject({
    from: { address: 'lin.yizhou@mail.example', name: '林一舟' },
    to: [{ address: 'hr@qinghe-books.example' }],
    subject: written.subject,
    text: '您好！\n\n张三',
  })
  expect(mail.attachments.map(({ filename, mimeType }) => [filename, mimeType])).toEqual([
    ['张三-简历 "终稿".pdf', 'application/pdf'],
    ['作品集.zip', 'application/zip'],
  ])
  expect(new Uint8Array(mail.attachments[1]!.content as ArrayBuffer)).toEqual(bytes)
})

it('binds a verified mailbox to another profile without its code, which nobody can read', async () => {
  const { server, emails, profileId, mailbox } = await open('13900139000')
  const wrong = { ...mailbox, authorizationCode: 'my-password' }
  await expect(emails.bind({ body: wrong })).rejects.toThrow('授权码')
  const bound = await emails.bind({ body: mailbox })
  const { id } = bound
  expect(JSON.stringify([bound, server.store.mailboxes.all()])).not.toMatch(/abcd/)
  expect(server.printed.join()).not.toContain('abcd')

  const profiles = server.apiOf(profileCalls, await server.signIn('13900139000'))
  const { id: other = 0 } = await profiles.create({ body: { name: '实习' } })
  const query = { profileId: other }
  expect(await emails.mailbox({ query })).toBeNull()
  await emails.selectMailbox({ body: { profileId: other, mailboxId: id } })
  expect(await emails.mailbox({ query })).toMatchObject({ email: mailbox.email })
  await emails.unbind({ query })
  expect(await emails.mailbox({ query: { profileId } })).toMatchObject({ id })
  await emails.unbind({ query: { profileId } })
  expect(await emails.mailboxes()).toEqual([])
})
