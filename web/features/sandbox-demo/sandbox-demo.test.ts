import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { saveOnboardingTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import SandboxDemoPage from './SandboxDemoPage.vue'

const openConfirmDialog = vi.hoisted(() => vi.fn<() => Promise<boolean | null>>())
vi.mock('@/web/core/dialogs/open-confirm-dialog', () => ({ openConfirmDialog }))

const at = '2026-12-31T08:00:00Z'
const TARGET = '/dashboard/apply-job/12'
let progress: Partial<OnboardingProgress>
let recorded: string[]
let isDown: boolean
let page: VueWrapper
let router: Router

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  progress = { profileCreatedAt: at }
  recorded = []
  isDown = false
  openConfirmDialog.mockReset().mockResolvedValue(false)
  fakeNetwork(({ path, method, body }) => {
    if (path === '/user/info') return answered({ user: { uid: 7 } })
    if (path !== '/user/onboarding') return answered({ id: 1 })
    if (method === 'PATCH') {
      if (isDown) return refused(500)
      const { action } = body as { action: string }
      recorded.push(action)
      progress = { ...progress, [action === 'view_demo' ? 'demoViewedAt' : 'demoCompletedAt']: at }
    }
    const known = OnboardingProgress.parse({ version: 1, startedAt: at, ...progress })
    return answered({ enabled: true, progress: known, profileName: null, resume: null })
  })
})
afterEach(() => {
  page.unmount()
  vi.useRealTimers()
})

async function open() {
  await useUserStore().fetchUserInfo()
  await useOnboardingStore().refresh()
  const component = { template: '<p />' }
  const names = ['onboarding', 'home', 'demo']
  const routes = names.map((name) => ({ path: `/${name}`, name, component }))
  const history = createMemoryHistory()
  router = createRouter({ history, routes: [...routes, { path: TARGET, component }] })
  await router.push('/demo')
  page = mount(SandboxDemoPage, { global: { plugins: [router] } })
  await flushPromises()
}

const press = async (text: string) => {
  const found = page.findAll('button').find((button) => button.text() === text)
  await found!.trigger('click')
  await flushPromises()
}

async function playThrough() {
  for (const word of ['模拟登录成功', '确认上传', '提交补充信息', '确认提交']) {
    await vi.advanceTimersByTimeAsync(12_000)
    await press(word)
  }
  await vi.advanceTimersByTimeAsync(2_000)
}

it('leads who had come for a job back to it at the end, once the visit is recorded', async () => {
  saveOnboardingTarget(TARGET, 7)
  await open()
  expect(page.text()).toContain('继续目标岗位')
  await playThrough()
  expect(recorded).toEqual(['view_demo', 'complete_demo'])
  expect(router.currentRoute.value.fullPath).toBe(TARGET)
})

it('lets a newcomer go at once, and asks only while their visit is not recorded', async () => {
  isDown = true
  await open()
  await press('退出演示')
  expect(openConfirmDialog).toHaveBeenCalledOnce()
  expect(router.currentRoute.value.name).toBe('demo')
  page.unmount()

  isDown = false
  await open()
  await press('退出演示')
  expect(openConfirmDialog).toHaveBeenCalledOnce()
  expect(router.currentRoute.value.name).toBe('onboarding')
})
