import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { readChosenTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { UserInfo } from '@/web/model/accounts/user'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import { useOnboardingRules } from './use-onboarding-rules'

beforeEach(() => sessionStorage.clear())

it('keeps the job of a link that somebody opens who has yet to settle in', async () => {
  setActivePinia(createPinia())
  fakeNetwork(() => refused(404))
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/apply-job/:jobId', name: 'apply-job', component },
      { path: '/onboarding', name: 'onboarding', component },
    ],
  })
  await router.push('/dashboard/apply-job/9')
  const user = useUserStore()
  user.setToken('mine')
  const page = mount(
    { setup: useOnboardingRules, template: '<p />' },
    { global: { plugins: [router] } },
  )
  // Who they are is known only after the page has opened.
  const onboarding = OnboardingProgress.parse({ version: 1, startedAt: '2026-12-31T08:00:00Z' })
  user.userInfo = UserInfo.parse({ uid: 7, settings: { onboarding } })
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('onboarding'))
  expect(readChosenTarget(7)).toBe('/dashboard/apply-job/9')
  page.unmount()
})

it('leads on whoever has skipped the first steps elsewhere, or without hearing so', async () => {
  setActivePinia(createPinia())
  const known = OnboardingProgress.parse({ version: 1, startedAt: '2026-12-31T08:00:00Z' })
  const state = { enabled: true, profileName: null, resume: null }
  const deferredAt = '2026-12-31T09:00:00Z'
  fakeNetwork(() => answered({ ...state, progress: { ...known, deferredAt } }))
  const component = { template: '<p />' }
  const routes = ['onboarding', 'jobs'].map((name) => ({ path: `/${name}`, name, component }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/onboarding')
  const user = useUserStore()
  user.setToken('mine')
  user.userInfo = UserInfo.parse({ uid: 7, settings: { onboarding: known } })
  const rules = { setup: useOnboardingRules, template: '<p />' }
  const page = mount(rules, { global: { plugins: [router] } })
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('jobs'))
  // Whoever comes back on purpose may stay.
  await router.push('/onboarding')
  await flushPromises()
  expect(router.currentRoute.value.name).toBe('onboarding')
  page.unmount()
})
