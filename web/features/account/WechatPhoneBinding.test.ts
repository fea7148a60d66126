import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { Login } from '@/web/features/sign-in'
import {
  restoreWechatLoginSession,
  saveWechatLoginSession,
} from '@/web/features/wechat-login/wechat-login-session'
import WechatPhoneBinding from './WechatPhoneBinding.vue'

const secret = 'a'.repeat(43)
let reply: () => Response
let sent: string[]
let sessionToken: string | null

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  setActivePinia(createPinia())
  sent = []
  sessionToken = 'session'
  fakeNetwork(({ path }) => {
    if (path === '/wechat/login/status') return reply()
    if (path.startsWith('/wechat/')) sent.push(path)
    const session = { requiresPhone: false, token: sessionToken }
    return answered(path === '/wechat/login/consume' ? session : null)
  })
  const challenge = { id: secret, pollSecret: secret, qrUrl: 'https://a.example/qr', expiresAt: '' }
  const authPath = '/auth?redirect=/dashboard/home'
  saveWechatLoginSession({ entry: 'qr', status: 'SCANNED', challenge, authPath })
})
afterEach(() => void vi.useRealTimers())

async function open() {
  const component = { template: '<p />' }
  const routes = [{ path: '/:all(.*)*', component }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const page = mount(WechatPhoneBinding, { global: { plugins: [router] } })
  await vi.advanceTimersByTimeAsync(100)
  return { page, router }
}

it('says that the line is down only while it is', async () => {
  reply = () => refused(500, { message: '服务繁忙' })
  const { page } = await open()
  expect(page.get('[role=alert]').text()).toBe('服务繁忙')
  reply = () => answered({ status: 'SCANNED', proof: 'p', requiresPhone: true })
  await vi.advanceTimersByTimeAsync(2_000)
  expect(page.find('[role=alert]').exists()).toBe(false)
  expect(page.text()).toContain('绑定并登录')
})

it('finishes a login that the phone confirmed, and goes back to where it began', async () => {
  reply = () => answered({ status: 'CONFIRMED' })
  const { router } = await open()
  expect(sent).toEqual(['/wechat/login/consume'])
  expect(localStorage.getItem('token')).toBe('session')
  expect(router.currentRoute.value.fullPath).toBe('/auth?redirect=/dashboard/home')
  expect(restoreWechatLoginSession()).toBeNull()
})

it('ends with the code, and leaves only the way back to a new one', async () => {
  reply = () => answered({ status: 'EXPIRED' })
  const { page } = await open()
  expect(page.get('[role=alert]').text()).toBe('本次登录已失效，请重新扫码')
  expect(page.findAll('button').map((button) => button.text())).toEqual(['重新扫码'])
  expect(restoreWechatLoginSession()).toBeNull()
})

it('binds only the account whose phone was verified here', async () => {
  reply = () => answered({ status: 'SCANNED', proof: 'p', requiresPhone: true })
  const { page } = await open()
  sessionToken = null
  localStorage.setItem('token', 'verified')
  page.getComponent(Login).vm.$emit('loginSuccess')
  await vi.advanceTimersByTimeAsync(100)
  expect(sent).toEqual(['/wechat/binding', '/wechat/login/consume'])

  localStorage.setItem('token', 'of another tab')
  await page.findAll('button')[0]!.trigger('click')
  expect(sent).toHaveLength(2)
  expect(page.get('[role=alert]').text()).toContain('请重新验证手机号')
  expect(page.findComponent(Login).exists()).toBe(true)
})
