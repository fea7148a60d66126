import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory } from 'vue-router'
import { apiClient } from '@/web/core/api/api-client'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { readOnboardingTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { toast } from '@/web/ui/toast'
import { pages, type PageName } from './pages'
import { createAppRouter } from './router'

const pagesWithout = (...missing: PageName[]) =>
  new Proxy(pages, {
    get: (_, name: PageName) =>
      missing.includes(name) ? undefined : async () => ({ default: { name } }),
  })
const everyPage = pagesWithout()
const showError = vi.spyOn(toast, 'error')
const sent: SentRequest[] = []

const progress = (more = {}) => ({ version: 1, startedAt: '2026-01-01T00:00:00Z', ...more })
const SETTLED = progress({ deferredAt: '2026-01-02T00:00:00Z' })

interface Visitor {
  onboarding?: object | null
  more?: object
  expired?: boolean
}

/** A page opened by a guest, or by a user whose record the page already holds. */
async function open(path: string, visitor?: Visitor, routed = everyPage) {
  localStorage.clear()
  setActivePinia(createPinia())
  const { onboarding = SETTLED, more, expired } = visitor ?? {}
  const user = { uid: 7, settings: { onboarding: onboarding ?? undefined }, ...more }
  fakeNetwork((request) => {
    sent.push(request)
    if (expired) return refused(401, { message: '登录已过期' })
    if (request.path === '/user/info') return answered({ user })
    const focused = request.method === 'PATCH' && { applicationFocusedAt: '2026-01-03T00:00:00Z' }
    const state = onboarding && { ...onboarding, ...focused }
    return answered({ enabled: true, progress: state, profileName: null, resume: null })
  })
  const router = createAppRouter(createMemoryHistory(), routed)
  if (visitor) {
    useUserStore().setToken('mine')
    if (!expired) await useUserStore().fetchUserInfo()
  }
  sent.length = 0
  await router.push(path)
  return router
}

beforeEach(() => {
  sessionStorage.clear()
  showError.mockClear()
  vi.spyOn(console, 'error').mockReturnValue()
})

const MEMBER = {}
it.each<[string, string, Visitor?]>([
  [
    '/dashboard/apply?from=seo&jobIds=42&intent=x',
    '/dashboard/apply-job/42?from=seo&intent=x',
    MEMBER,
  ],
  ['/dashboard/apply?from=seo&jobIds=1,2', '/dashboard/apply?from=seo&jobIds=1,2', MEMBER],
  ['/dashboard/apply?from=seo&jobIds=1,1', '/dashboard/apply?from=seo&jobIds=1,1', MEMBER],
  ['/', '/'],
  ['/', '/dashboard/home', MEMBER],
  ['/dashboard', '/dashboard/home', MEMBER],
  ['/dashboard/jobs?tab=all', '/dashboard/jobs?tab=all'],
  ['/dashboard/jobs?hallAction=track', '/auth?redirect=/dashboard/jobs?hallAction=track'],
  ['/dashboard/apply/9', '/auth?redirect=/dashboard/apply/9'],
  ['/dashboard/jobs', '/dashboard/settings', { more: { legacyAccountOwnerUid: 3 } }],
  ['/dashboard/settings', '/dashboard/settings', { more: { legacyAccountOwnerUid: 3 } }],
  ['/dashboard/settings', '/dashboard/settings', { onboarding: progress() }],
  ['/dashboard/status', '/dashboard/status', { onboarding: null }],
  ['/dashboard/coach?from=seo', '/dashboard/jobs?from=seo&assistant=1', MEMBER],
  ['/dashboard/coach?x=1', '/dashboard/jobs?x=1&assistant=1', MEMBER],
  ['/dashboard/apply/email?jobId=5', '/dashboard/jobs?emailJob=5', MEMBER],
  ['/dashboard/apply/email', '/dashboard/apply?type=email', MEMBER],
  ['/nope/at/all', '/404'],
])('%s leads to %s', async (path, end, visitor) => {
  const router = await open(path, visitor)
  expect(router.currentRoute.value.fullPath).toBe(end)
})

it('sends nobody to a page that is not there', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('MicroMessenger/8.0')
  const few = pagesWithout('accountSettings', 'onboarding', 'wechatEntry')
  const older = { more: { legacyAccountOwnerUid: 3 }, onboarding: progress() }
  const ends: [string, string, Visitor?][] = [
    ['/dashboard/apply', '/auth?redirect=/dashboard/apply'],
    ['/dashboard/apply', '/dashboard/apply', older],
    ['/dashboard/settings', '/dashboard/home', older],
    ['/dashboard/apply', '/dashboard/apply', { onboarding: progress() }],
  ]
  for (const [path, end, visitor] of ends) {
    const router = await open(path, visitor, few)
    expect(router.currentRoute.value.fullPath).toBe(end)
  }
  agent.mockRestore()
})

it('clears an expired login on the landing page without a word', async () => {
  const router = await open('/', { expired: true })
  expect(router.currentRoute.value.name).toBe('landing')
  expect(localStorage.getItem('token')).toBeNull()
  expect(showError).not.toHaveBeenCalled()
})

it('opens the job hall in place of the landing page for a guest of the desktop client', async () => {
  vi.stubGlobal('vanduDesktop', {})
  const router = await open('/')
  vi.unstubAllGlobals()
  expect(router.currentRoute.value.fullPath).toBe('/dashboard/jobs')
})

it('sends a new user to onboarding and remembers the goal until it is reached', async () => {
  const router = await open('/dashboard/jobs?tab=recommend', { onboarding: progress() })
  expect(router.currentRoute.value.name).toBe('onboarding')
  await router.push('/dashboard/status')
  expect(readOnboardingTarget(7)).toBe('/dashboard/jobs?tab=recommend')

  useUserStore().userInfo = { ...useUserStore().userInfo!, settings: {} }
  await router.push('/dashboard/jobs?tab=recommend')
  expect(readOnboardingTarget(7)).toBeNull()
})

it('lets a new user apply who comes from the public site', async () => {
  const router = await open('/dashboard/apply-job/42?from=seo', { onboarding: progress() })
  expect(sent.at(-1)).toMatchObject({
    method: 'PATCH',
    body: { action: 'continue_application', jobId: 42 },
  })
  expect(router.currentRoute.value.name).toBe('apply-job')
})

it('stays where it was when such an application cannot be noted, but never in an empty window', async () => {
  const router = await open('/dashboard/status', MEMBER)
  fakeNetwork(() => refused(500))
  await router.push('/dashboard/apply-job/42?from=seo')
  expect(router.currentRoute.value.name).toBe('job-status')
  expect(showError).toHaveBeenCalledTimes(1)

  const fresh = createAppRouter(createMemoryHistory(), everyPage)
  await fresh.push('/dashboard/apply-job/42?from=seo')
  expect(fresh.currentRoute.value.name).toBe('apply-job')
})

it('keeps the job a visitor came for when the login turns out to have expired', async () => {
  const link = '/dashboard/apply-job/42?from=seo'
  const router = await open(link, { expired: true })
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/auth'))
  expect(router.currentRoute.value.query).toEqual({ redirect: link })
})

it('takes an expired login to the login page, with the way back', async () => {
  const router = await open('/dashboard/apply?type=email', MEMBER)
  fakeNetwork(() => refused(401))
  await apiClient.get('/apply/tasks').catch(() => {})
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/auth'))
  expect(router.currentRoute.value.query).toEqual({ redirect: '/dashboard/apply?type=email' })
  expect(showError).toHaveBeenCalledTimes(1)
  expect(useUserStore().isLoggedIn).toBe(false)
})

it.each([
  ['/dashboard/jobs', '岗位大厅 | 岚舟求职'],
  ['/apply-share/abc', '网申资料核对'],
  ['/auth', '岚舟求职'],
])('names the document of %s', async (path, title) => {
  await open(path)
  expect(document.title).toBe(title)
})
