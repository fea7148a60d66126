import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { daysOf, periods, yuan } from './partner-rules'
import PartnerPage from './PartnerPage.vue'

const first = 'a'.repeat(64)
const second = '1'.repeat(64)
const sent: SentRequest[] = []
let answer: (request: SentRequest) => Response | Promise<Response>

const overview = (name: string) => ({
  partner: {
    name,
    link: 'https://site.example/?channel=pt_ab12cd',
    role: 'partner',
    canInvite: false,
    unitPriceCents: 1000,
    monthlyBonusCents: null,
  },
  range: { start: '2026-10-31T16:00:00.000Z', end: '2026-11-12T16:00:00.000Z' },
  stats: { visitors: 7, registered: 0, registeredAllTime: 3, payableCents: 123_450 },
  daily: [{ date: '2026-11-12', registered: 0 }],
  team: null,
})
const sessionOf = ({ headers }: SentRequest) => headers.get('Authorization')!.slice(7)

async function open(key: string) {
  const page = { path: '/partner', component: PartnerPage }
  const router = createRouter({ history: createMemoryHistory(), routes: [page] })
  await router.push(`/partner#${key}`)
  const wrapper = mount(PartnerPage, { global: { plugins: [router] }, attachTo: document.body })
  await flushPromises()
  return { router, wrapper }
}

beforeEach(() => {
  localStorage.clear()
  sent.length = 0
  answer = (request) => answered(overview(sessionOf(request)))
  fakeNetwork((request) => {
    sent.push(request)
    return answer(request)
  })
})

it.each([first.slice(1), `${first}a`, first.toUpperCase()])(
  'asks nothing with a torn link: %s',
  async (key) => {
    localStorage.setItem(`partner-session:${key}`, 'kept')
    const { wrapper } = await open(key)
    expect(wrapper.text()).toContain('查看链接无效或已失效')
    expect(wrapper.text()).not.toContain('登录手机号')
    expect(sent).toHaveLength(0)
  },
)

it('keeps one session for each link, and ends the one that the server refuses', async () => {
  localStorage.setItem(`partner-session:${first}`, 'one')
  localStorage.setItem(`partner-session:${second}`, 'two')
  const { router, wrapper } = await open(first)
  expect(wrapper.get('h1').text()).toBe('one')
  expect(wrapper.text()).toContain('¥1,234.50')
  expect(wrapper.text()).toContain('2026-11-01 — 2026-11-12')
  await router.push(`/partner#${second}`)
  await flushPromises()
  expect(wrapper.get('h1').text()).toBe('two')

  answer = () => refused(401, { message: '过期' })
  await wrapper
    .findAll('button')
    .find((button) => button.text() === '刷新数据')!
    .trigger('click')
  await flushPromises()
  expect(wrapper.text()).toContain('登录已过期或授权已变更')
  expect(Object.keys(localStorage)).toEqual([`partner-session:${first}`])
})

it('shows the answer to the newest request, whichever comes last', async () => {
  localStorage.setItem(`partner-session:${first}`, 'one')
  localStorage.setItem(`partner-session:${second}`, 'two')
  let answerFirst = () => {}
  const slow = new Promise<void>((resolve) => (answerFirst = resolve))
  answer = async (request) => {
    if (sessionOf(request) === 'one') await slow
    return answered(overview(sessionOf(request)))
  }
  const { router, wrapper } = await open(first)
  expect(wrapper.text()).toContain('正在加载推广数据')
  await router.push(`/partner#${second}`)
  await flushPromises()
  answerFirst()
  await flushPromises()
  expect(wrapper.get('h1').text()).toBe('two')
})

it('keeps what is typed for a new member while the figures are read again', async () => {
  localStorage.setItem(`partner-session:${first}`, 'one')
  const figures = { visitors: 0, registered: 0, registeredAllTime: 0 }
  const known = overview('one')
  const leader = { ...known, partner: { ...known.partner, canInvite: true } }
  answer = () => answered({ ...leader, team: { self: figures, members: [] } })
  const { wrapper } = await open(first)
  const press = (text: string) =>
    wrapper
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
  await press('添加下级')
  await wrapper.get('input[maxlength="60"]').setValue('林一舟')
  await press('刷新数据')
  expect(wrapper.text()).toContain('正在加载推广数据')
  await flushPromises()
  expect(wrapper.get<HTMLInputElement>('input[maxlength="60"]').element.value).toBe('林一舟')
})

it('asks for a code once, tells a refusal and waits as long as it says', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  answer = () => refused(429, { message: '获取验证码太频繁', retryAfter: 75 })
  const { wrapper } = await open(first)
  const button = wrapper.findAll('button').find((one) => one.text() === '获取短信验证码')!
  await button.trigger('click')
  expect(sent).toHaveLength(0)
  await wrapper.get('input[type=tel]').setValue('13800138000')
  await button.trigger('click')
  await button.trigger('click')
  await flushPromises()
  expect(sent).toMatchObject([{ path: '/partner/send-code', body: { phone: '13800138000' } }])
  expect(sessionOf(sent[0]!)).toBe(first)
  expect(wrapper.text()).toContain('获取验证码太频繁')
  expect(button.text()).toBe('2 分钟后重新获取')
})

it.each([
  ['上月', '2027-01-31', '2026-12-01', '2026-12-31'],
  ['上月', '2028-03-31', '2028-02-01', '2028-02-29'],
  ['本月', '2027-01-01', '2027-01-01', '2027-01-01'],
  ['今日', '2027-05-09', '2027-05-09', '2027-05-09'],
])('%s on %s', (name, today, startDate, endDate) => {
  expect(periods[name]!(today)).toEqual({ startDate, endDate })
})

it('writes ranges in days of Beijing and amounts in yuan', () => {
  const range = { start: '2026-12-31T16:00:00Z', end: '2027-01-01T16:00:00Z' }
  expect(daysOf(range)).toBe('2027-01-01 — 2027-01-01')
  expect(yuan(null)).toBe('¥0.00')
})
