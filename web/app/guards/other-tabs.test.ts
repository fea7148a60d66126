import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useUserStore } from '@/web/core/session/user-store'
import { connectLogin } from './expired-login'
import { followOtherTabs } from './other-tabs'

let stop = () => {}
afterEach(() => stop())

async function openTab(path: string) {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/:page', component, meta: { requiresAuth: true } },
      { path: '/:page', component },
    ],
  })
  connectLogin(router)
  stop = followOtherTabs(router)
  await router.push(path)
  return router
}

function changeElsewhere(token: string | null) {
  if (token) localStorage.setItem('token', token)
  else localStorage.removeItem('token')
  window.dispatchEvent(new StorageEvent('storage', { key: 'token' }))
}

it('leaves the dashboard when another tab signs out', async () => {
  const router = await openTab('/dashboard/status?a=1')
  changeElsewhere(null)
  expect(useUserStore().isLoggedIn).toBe(false)
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/auth'))
  expect(router.currentRoute.value.query).toEqual({ redirect: '/dashboard/status?a=1' })
})

it('stays on a public page, and moves over to a login of another tab', async () => {
  const router = await openTab('/about')
  changeElsewhere(null)
  expect(useUserStore().isLoggedIn).toBe(false)
  changeElsewhere('theirs')
  expect(useUserStore().token).toBe('theirs')
  expect(localStorage.getItem('token')).toBe('theirs')
  expect(router.currentRoute.value.path).toBe('/about')
})
