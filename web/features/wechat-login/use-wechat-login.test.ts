import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useWechatLogin } from './use-wechat-login'
import { clearWechatLoginSession, restoreWechatLoginSession } from './wechat-login-session'

const secret = 'a'.repeat(43)
let reply: object
let consumed: object
let created: number

function openLogin() {
  const onLoggedIn = vi.fn<() => void>()
  let login!: ReturnType<typeof useWechatLogin>
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:all(.*)*', component }],
  })
  const view = mount(
    {
      setup() {
        login = useWechatLogin(onLoggedIn)
        return () => null
      },
    },
    { global: { plugins: [router] } },
  )
  return { login, onLoggedIn, router, leave: () => view.unmount() }
}
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1_000)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  clearWechatLoginSession()
  setActivePinia(createPinia())
  reply = { status: 'WAITING' }
  consumed = { requiresPhone: false, token: 'session' }
  created = 0
  fakeNetwork(({ path }) => {
    if (path === '/wechat/login/status') return answered(reply)
    if (path === '/wechat/login/consume') return answered(consumed)
    if (path !== '/wechat/login') return answered({ id: '1' })
    created++
    const qrUrl = 'https://a.example/qr'
    return answered({ id: secret, pollSecret: secret, qrUrl, expiresAt: '2026-01-01' })
  })
})
afterEach(() => void vi.useRealTimers())

it('signs in once the phone has confirmed', async () => {
  const { onLoggedIn } = openLogin()
  await seconds(2)
  expect(onLoggedIn).not.toHaveBeenCalled()
  reply = { status: 'CONFIRMED' }
  await seconds(2)
  expect(onLoggedIn).toHaveBeenCalledOnce()
  expect(useUserStore().token).toBe('session')
})

it.each([{ requiresPhone: true, proof: 'p' }, { requiresPhone: false }, {}])(
  'never stores a login that an answer does not hold: %j',
  async (answer) => {
    consumed = answer
    reply = { status: 'SCANNED', proof: 'p', requiresPhone: false }
    const { login, onLoggedIn } = openLogin()
    await seconds(3)
    expect(login.error.value).toBeTruthy()
    expect(onLoggedIn).not.toHaveBeenCalled()
    expect(localStorage.getItem('token')).toBeNull()
  },
)

it('replaces an unscanned code twice, then waits for somebody to ask', async () => {
  const { login } = openLogin()
  reply = { status: 'EXPIRED' }
  await seconds(20)
  expect(created).toBe(3)
  expect(login.expired.value).toBe(true)
  reply = { status: 'WAITING' }
  await login.refresh('manual')
  expect(created).toBe(4)
  expect(login.expired.value).toBe(false)
})

it('goes on with the same code after a detour, and drops answers for a page that was left', async () => {
  const first = openLogin()
  await seconds(2)
  reply = { status: 'CONFIRMED' }
  first.leave()
  await seconds(4)
  expect(useUserStore().token).toBeNull()

  const second = openLogin()
  await seconds(1)
  expect(created).toBe(1)
  expect(second.onLoggedIn).toHaveBeenCalledOnce()
})

it('takes who scans a resumed code to where they are going now', async () => {
  history.replaceState(null, '', '/auth')
  const first = openLogin()
  await seconds(2)
  first.leave()

  history.replaceState(null, '', '/auth?redirect=/dashboard/apply-job/42')
  reply = { status: 'SCANNED', proof: 'p', requiresPhone: true }
  const { router } = openLogin()
  await seconds(1)
  expect(router.currentRoute.value.fullPath).toBe(
    '/wechat/bind-phone?redirect=/dashboard/apply-job/42',
  )
  expect(restoreWechatLoginSession()?.authPath).toBe('/auth?redirect=/dashboard/apply-job/42')
})
