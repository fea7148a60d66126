import { createPinia, setActivePinia } from 'pinia'
import persistedState from 'pinia-plugin-persistedstate'
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { apiClient } from '@/web/core/api/api-client'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { wireCore } from '@/web/core/wiring'
import { useOnboardingStore } from './onboarding-store'
import {
  continuationIntentText,
  noteOnboardingTarget,
  readChosenTarget,
  readOnboardingTarget,
  rebindOnboardingTarget,
  saveOnboardingTarget,
} from './onboarding-target'
import { useUserStore } from './user-store'

const sent: { request: SentRequest; answer: (response: Response) => void }[] = []
/** Answers the oldest open request. */
async function answer(response: Response): Promise<SentRequest> {
  await vi.waitFor(() => expect(sent.length).toBeGreaterThan(0))
  const next = sent.shift()!
  next.answer(response)
  await new Promise((done) => setTimeout(done))
  return next.request
}

const user = (uid: number, more = {}) => answered({ user: { uid, nickName: `u${uid}`, ...more } })
const progress = (more = {}) => ({ version: 1, startedAt: '2026-01-01T00:00:00Z', ...more })
const status = (more = {}) =>
  answered({ enabled: true, progress: progress(more), profileName: null, resume: null })
const SEEN = '2026-01-02T00:00:00Z'

function openPage() {
  const pinia = createPinia().use(persistedState)
  createApp({}).use(pinia)
  setActivePinia(pinia)
  return { users: useUserStore(), onboarding: useOnboardingStore() }
}

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  sent.length = 0
  vi.spyOn(console, 'error').mockReturnValue()
  fakeNetwork((request) => new Promise((resolve) => sent.push({ request, answer: resolve })))
  wireCore({
    endLogin: () => useUserStore().clearSession(),
    heldToken: () => useUserStore().token,
    followStoredLogin: () => useUserStore().followStoredLogin(),
  })
})

it('loads the user once for all who ask, and shows them again on the next page', async () => {
  const { users } = openPage()
  users.setToken('a')
  const both = Promise.all([users.fetchUserInfo(), users.fetchUserInfo({ sessionProbe: true })])
  await answer(user(7, { createdAt: '2026-01-01T00:00:00Z' }))
  expect((await both).map((result) => result?.user.uid)).toEqual([7, 7])
  expect(sent).toHaveLength(0)

  expect(openPage().users).toMatchObject({
    token: 'a',
    userInfo: { uid: 7, createdAt: new Date('2026-01-01') },
  })
})

it('shows a change although an answer of before comes after it', async () => {
  const { users } = openPage()
  users.setToken('a')
  void users.fetchUserInfo()
  const changed = users.fetchUserInfo({ afresh: true })
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  sent.reverse()
  await answer(user(7, { nickName: '新名字' }))
  expect((await changed)?.user.nickName).toBe('新名字')
  await answer(user(7, { nickName: '旧名字' }))
  expect(users.userInfo?.nickName).toBe('新名字')
})

it('signs with the new login though a full storage still holds the old one', async () => {
  const { users } = openPage()
  users.setToken('a')
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  users.setToken('b')
  expect(localStorage.getItem('token')).toBe('a')
  const loaded = users.fetchUserInfo()
  expect((await answer(user(8))).headers.get('Authorization')).toBe('Bearer b')
  expect((await loaded)?.user.uid).toBe(8)
  full.mockRestore()
  users.clearSession()
  expect(users.token).toBeNull()
  expect(openPage().users.token).toBeNull()
})

it('drops an answer for an earlier login, and goals with the login that set them', async () => {
  const { users } = openPage()
  users.setToken('a')
  saveOnboardingTarget('/dashboard/jobs', 7)
  const late = users.fetchUserInfo()
  users.setToken('b')
  await answer(user(7))
  expect(await late).toBeUndefined()
  expect(users.userInfo).toBeNull()
  expect(readOnboardingTarget(7)).toBeNull()
})

it.each([
  ['the same account', 7, true],
  ['another account', 8, false],
])('writes under the login of another tab only for %s', async (_, uid, isSent) => {
  const { users } = openPage()
  users.setToken('a')
  void users.fetchUserInfo()
  await answer(user(7))
  const { account } = users
  localStorage.setItem('token', 'b')
  const written = apiClient.post('/notes').then(
    () => true,
    () => false,
  )
  expect((await answer(user(uid))).headers.get('Authorization')).toBe('Bearer b')
  if (isSent) await answer(answered(null))
  expect(await written).toBe(isSent)
  expect(users.token).toBe('b')
  expect(users.account === account).toBe(isSent)
  expect(sent).toHaveLength(0)
})

it('ends an expired login that a probe finds', async () => {
  const { users } = openPage()
  users.setToken('a')
  const probe = users.fetchUserInfo({ sessionProbe: true })
  await answer(refused(401))
  expect(await probe).toBeUndefined()
  expect(users).toMatchObject({ token: null, isLoggedIn: false })
  expect(localStorage.getItem('token')).toBeNull()
})

it('keeps the newest change of the progress, whatever order the answers come in', async () => {
  const { users, onboarding } = openPage()
  users.setToken('a')
  const refreshed = onboarding.refresh()
  const first = onboarding.update({ action: 'view_demo' })
  const second = onboarding.update({ action: 'defer' })

  // The refresh began before the changes, the first change was followed by another.
  await answer(status())
  await answer(status({ demoViewedAt: SEEN }))
  expect(onboarding.status).toBeNull()
  await answer(status({ demoViewedAt: SEEN, deferredAt: SEEN }))
  await Promise.all([refreshed, first, second])
  expect(onboarding.progress).toMatchObject({ deferredAt: SEEN })

  // Both overtaken answers ask for the settled state.
  await answer(status({ deferredAt: SEEN }))
  const last = await answer(status({ deferredAt: SEEN, completedAt: SEEN }))
  expect(last).toMatchObject({ method: 'GET', path: '/user/onboarding' })
  expect(onboarding).toMatchObject({ active: false, loading: false })
})

it('lets a user through at once who skips onboarding for a target', async () => {
  const { users, onboarding } = openPage()
  users.setToken('a')
  const refreshed = onboarding.refresh()
  await answer(status())
  await refreshed
  expect(onboarding.locked).toBe(true)

  const skipped = onboarding.skipForTarget()
  expect(onboarding.locked).toBe(false)
  expect((await answer(refused(500))).body).toEqual({ action: 'skip_for_target' })
  await skipped
  users.setToken('b')
  expect(onboarding.progress).toBeNull()
})

it('takes an answer without success for a failure', async () => {
  const { users, onboarding } = openPage()
  users.setToken('a')
  const refreshed = onboarding.refresh().catch((error: unknown) => error)
  await answer(answered(null, { success: false }))
  expect(await refreshed).toEqual(new Error('读取引导进度失败'))
  expect(onboarding.failed).toBe(true)
})

it('hands a guest’s target to the user who logs in', () => {
  saveOnboardingTarget('/dashboard/jobs?tab=all')
  expect(readOnboardingTarget(7)).toBeNull()
  rebindOnboardingTarget(7)
  expect(readOnboardingTarget(7)).toBe('/dashboard/jobs?tab=all')
  saveOnboardingTarget('https://evil.example', 8)
  expect(readOnboardingTarget(8)).toBeNull()
})

it.each([
  ['/dashboard/apply-job/5?from=seo', true],
  ['/dashboard/jobs?company=青禾科技', true],
  ['/dashboard/jobs?tab=all&viewJob=3005', false],
  ['/dashboard/home?utm=a', false],
  ['/dashboard/profile', false],
])('a newcomer who had opened %s is led back there: %s', (path, isLedBack) => {
  saveOnboardingTarget(path, 7)
  expect(readChosenTarget(7)).toBe(isLedBack ? path : null)
  noteOnboardingTarget('/dashboard/apply-job/9', 7)
  expect(readChosenTarget(7)).toBe(isLedBack ? path : '/dashboard/apply-job/9')
})

it.each([
  ['/dashboard/apply-job/5?from=seo', '继续刚才的岗位投递'],
  ['/dashboard/jobs', '继续刚才选择的岗位'],
  [`/dashboard/jobs?intent=+${'投'.repeat(150)}`, '投'.repeat(100)],
])('says what continues', (path, text) => {
  expect(continuationIntentText(path)).toBe(text)
})
