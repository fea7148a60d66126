import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { createRouter, createWebHistory, RouterView } from 'vue-router'
import { useHallAddress } from '@/web/features/job-hall/hall-address'
import { useEmailComposer } from './use-email-composer'

it.each([
  ['one opened over the list', ['/start', '/jobs?q=1', '/jobs?q=1&emailJob=3'], '/start'],
  ['one that a link has opened', ['/start', '/jobs?q=1&emailJob=3'], '/start'],
])('after closing %s the next step back leads out of the hall', async (_, pages, before) => {
  setActivePinia(createPinia())
  let composer!: ReturnType<typeof useEmailComposer>
  const Hall = {
    setup() {
      composer = useEmailComposer(useHallAddress())
      return () => 'jobs'
    },
  }
  const routes = [
    { path: '/start', component: { render: () => 'start' } },
    { path: '/jobs', name: 'jobs', component: Hall },
  ]
  const router = createRouter({ history: createWebHistory(), routes })
  const app = createApp({ render: () => h(RouterView) })
  app.use(createPinia()).use(router)
  for (const page of pages) await router.push(page)
  app.mount(document.createElement('div'))

  composer.isOpen.value = false
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/jobs?q=1'))
  router.back()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(before))
  app.unmount()
})
