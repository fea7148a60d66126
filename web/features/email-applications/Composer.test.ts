import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import type { EmailCompose, EmailDraft } from '@/web/model/applications/email-application'
import { emailDraftRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import Composer from './Composer.vue'

vi.spyOn(toast, 'error').mockReturnValue('')
const box = { id: 'm', email: 'me@mail.example', host: 'smtp.mail.example', port: 465 }
const profile = (id: number) => ({
  id,
  uid: 7,
  name: `档案${id}`,
  hasData: true,
  activeResumeId: null,
})

let mailbox: typeof box | null
/** What the account has verified. */
let verified: (typeof box)[]
let stored: EmailDraft
let sent: SentRequest[]
/** Answers before the server below does. */
let first: (request: SentRequest) => Response | Promise<Response> | undefined

function serve({ method, path, body }: SentRequest) {
  if (path === '/profiles') return answered([profile(1), profile(2)])
  if (path === '/user/info') return answered({ user: { uid: 7 } })
  if (path.startsWith('/user/onboarding')) return refused(404)
  if (!path.startsWith('/email-applications')) return answered({ id: 'event' })
  if (path.endsWith('/mailbox') && method === 'POST') return answered((mailbox = box))
  if (path.includes('/mailbox?')) return answered(mailbox)
  if (path.endsWith('/mailbox/select')) return answered((mailbox = box))
  if (path.endsWith('/mailboxes')) return answered(verified)
  if (path.includes('/materials')) return answered([])
  if (path.endsWith('/preview')) {
    const { revision } = body as EmailCompose
    if (stored.status !== 'DRAFT' && stored.status !== 'FAILED') return refused(409)
    if (revision !== stored.revision) return refused(409)
    stored = { ...stored, ...(body as EmailCompose), status: 'DRAFT', revision: revision + 1 }
  } else if (path.endsWith('/send')) stored = { ...stored, status: 'SENT' }
  else if (method === 'POST') stored = emailDraftRecord({ id: 'written' })
  return answered(path === '/email-applications' && method === 'GET' ? [stored] : stored)
}

const calls = (end: string) => sent.filter(({ path }) => path.endsWith(end))

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  useProfileStore().currentProfileId = 1
  mailbox = box
  verified = []
  stored = emailDraftRecord()
  sent = []
  first = () => undefined
  fakeNetwork((request) => {
    sent.push(request)
    return first(request) ?? serve(request)
  })
})

async function open(props = {}) {
  const global = { stubs: { RouterLink: true } }
  const page = mount(Composer, { props, global, attachTo: document.body })
  await flushPromises()
  await flushPromises()
  const press = async (text: string) => {
    const buttons = page.findAll('button')
    await buttons.find((button) => button.text().includes(text))!.trigger('click')
    await flushPromises()
  }
  return { page, press }
}
const recipients = 'input[placeholder="招聘邮箱"]'

it('sends exactly what was saved, and once for two clicks', async () => {
  const { page, press } = await open({ draftId: 'draft-1' })
  await page.get(recipients).setValue('new@qinghe.example')
  await Promise.all([press('确认发送'), press('确认发送')])
  expect(calls('/preview')).toHaveLength(1)
  expect(calls('/send').map(({ body }) => body)).toEqual([{ revision: 2, confirmed: true }])
  expect(page.text()).toContain('已发送')
  expect(page.text()).toContain('new@qinghe.example')
})

it('asks what became of an e-mail when the answer to its sending is lost', async () => {
  first = ({ path }) => {
    if (!path.endsWith('/send')) return undefined
    stored = { ...stored, status: 'SENDING' }
    throw new Error('The line is dead')
  }
  const { page, press } = await open({ draftId: 'draft-1' })
  await press('确认发送')
  expect(page.text()).toContain('发送中')
  expect(page.text()).not.toContain('确认发送')
})

it('does not send again what another window has sent', async () => {
  const { page, press } = await open({ draftId: 'draft-1' })
  stored = { ...stored, status: 'SENT' }
  await press('确认发送')
  expect(calls('/send')).toEqual([])
  expect(page.text()).toContain('已发送')
})

it('keeps what was typed when another window has changed the e-mail, and says so', async () => {
  const { page, press } = await open({ draftId: 'draft-1' })
  stored = { ...stored, subject: '另一个窗口', revision: 5 }
  await page.get(recipients).setValue('mine@qinghe.example')
  await press('确认发送')
  expect(page.text()).toContain('在别的窗口改过')
  expect(calls('/send')).toEqual([])
  await press('确认发送')
  expect(stored).toMatchObject({ status: 'SENT', recipients: 'mine@qinghe.example' })
})

it('brings back what was typed into an e-mail that was left', async () => {
  await useUserStore().fetchUserInfo()
  const { page } = await open({ draftId: 'draft-1' })
  await page.get(recipients).setValue('typed@qinghe.example')
  page.unmount()
  const again = await open({ draftId: 'draft-1' })
  expect(again.page.get<HTMLInputElement>(recipients).element.value).toBe('typed@qinghe.example')
})

it('shows no e-mail of one profile under another', async () => {
  let finish: (answer: Response) => void = () => {}
  first = ({ path, method }) =>
    path === '/email-applications' && method === 'POST'
      ? new Promise((done) => (finish = done))
      : undefined
  const { page, press } = await open()
  await page.get('textarea').setValue('青禾科技招聘前端开发，简历发到 hr@qinghe.example')
  await press('生成邮件')
  useProfileStore().currentProfileId = 2
  await flushPromises()
  finish(answered(emailDraftRecord()))
  await flushPromises()
  expect(page.find(recipients).exists()).toBe(false)
  expect(page.get('textarea').element.value).toBe('')
  useProfileStore().currentProfileId = 1
  await flushPromises()
  expect(page.get('textarea').element.value).toContain('青禾科技')
})

it('binds a mailbox first and then writes what was asked for', async () => {
  mailbox = null
  const { page, press } = await open()
  expect(page.text()).toContain('验证并绑定')
  await page.get('input[type=email]').setValue('me@163.com')
  await page.get('input[type=password]').setValue('abcdefghijklmnop')
  await press('验证并绑定')
  expect(calls('/mailbox')[0]?.body).toMatchObject({
    email: 'me@163.com',
    host: 'smtp.163.com',
    authorizationCode: 'abcdefghijklmnop',
  })
  await page
    .get('textarea')
    .setValue(Array.from({ length: 11 }, (_, place) => `https://a.example/${place}`).join('\n'))
  await press('生成邮件')
  expect(page.text()).toContain('每次最多粘贴 10 个招聘链接')
  await page.get('textarea').setValue('https://a.example/1 https://a.example/1#now')
  await press('生成邮件')
  expect(page.get<HTMLInputElement>(recipients).element.value).toBe('hr@qinghe.example')
  expect(page.text()).not.toContain('已处理')
})

it('writes once a mailbox is bound, also after a job that could not be read', async () => {
  mailbox = null
  first = ({ path }) => (path.startsWith('/job-hall') ? refused(404) : undefined)
  const { page, press } = await open({ jobId: 9 })
  expect(page.text()).toContain('岗位信息加载失败')
  await page.get('textarea').setValue('青禾科技招聘产品实习生，简历发至 hr@qinghe.example')
  await press('绑定邮箱并生成')
  await page.get('input[type=email]').setValue('me@163.com')
  await page.get('input[type=password]').setValue('abcdefghijklmnop')
  await press('验证并绑定')
  expect(page.get<HTMLInputElement>(recipients).element.value).toBe('hr@qinghe.example')
})

it('asks for no code of a mailbox that the account has verified, and forgets one with its address', async () => {
  mailbox = null
  verified = [box]
  const { page, press } = await open({ bindOnly: true })
  const address = page.get('input[type=email]')
  await address.setValue('other@qq.com')
  await page.get('input[type=password]').setValue('secret')
  await address.setValue('other@company.example')
  expect(page.get<HTMLInputElement>('input[type=password]').element.value).toBe('')
  expect(page.get<HTMLInputElement>('input[placeholder^=smtp]').element.value).toBe('smtp.qq.com')
  await address.setValue(' ME@mail.example')
  expect(page.find('input[type=password]').exists()).toBe(false)
  await press('绑定邮箱')
  expect(calls('/mailbox/select').map(({ body }) => body)).toEqual([
    { profileId: 1, mailboxId: 'm' },
  ])
  expect(page.emitted('bound')).toHaveLength(1)
})
