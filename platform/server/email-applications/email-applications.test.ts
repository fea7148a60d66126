import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, it } from 'vitest'
import type { LocalServerOptions } from '@/platform/server/local-server'
import { testServer } from '@/platform/server/test-client'
import { emailApplicationCalls } from '@/web/model/calls/email-applications'
import { profileCalls } from '@/web/model/calls/profiles'
import type { EmailDraft } from '@/web/model/email-application'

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
  return { server, emails, profileId, passing, compose, write, mailbox }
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
  const { write, emails, passing, compose } = await open()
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
  expect((await passing(first)).status).toBe('SENT')
  const again = await emails.send({ id, body })
  expect(again).toMatchObject({ status: 'SENT', subject: '应聘新媒体编辑' })
  await expect(emails.preview({ id, body: changed })).rejects.toThrow('已经发出')
  expect(await emails.close({ body: { ids: [id] } })).toEqual([])
})

it.each([
  ['hr@closed-hr.example', { status: 'FAILED', failureReason: 'recipient_unknown' }],
  ['hr@silent-hr.example', { status: 'UNKNOWN' }],
  ['hr@yuanfan-press.example', { status: 'FAILED', bouncedAt: expect.any(String) }],
])('tells what became of an e-mail to %s', async (recipients, outcome) => {
  const { server, write, emails, passing, compose } = await open()
  const written = await write()
  const { id } = written
  const { revision } = await emails.preview({ id, body: { ...compose(written), recipients } })
  await passing(emails.send({ id, body: { revision, confirmed: true } }), 3_000)
  server.clock.advance(MINUTE)
  expect(await emails.get({ id })).toMatchObject(outcome)
})

it('binds a verified mailbox to another profile without its code, which is nowhere kept', async () => {
  const { server, emails, profileId, passing, mailbox } = await open('13900139000')
  const wrong = { ...mailbox, authorizationCode: 'my-password' }
  await expect(passing(emails.bind({ body: wrong }))).rejects.toThrow('授权码')
  const { id } = await passing(emails.bind({ body: mailbox }))
  expect(JSON.stringify(server.store.mailboxes.all())).not.toMatch(/abcd|authorization/i)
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
