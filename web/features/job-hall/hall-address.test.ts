import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type App, createApp, h, KeepAlive } from 'vue'
import { createMemoryHistory, createRouter, type RouteComponent, RouterView } from 'vue-router'
import { type HallAddress, useHallAddress } from './hall-address'
import { jobHallReturnPath } from './job-hall-return'

let address: HallAddress
let app: App
let arrive: (page: RouteComponent) => void

const Hall = {
  setup() {
    address = useHallAddress()
    return () => 'jobs'
  },
}
const other = { render: () => 'other' }

async function open(path: string) {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/jobs', name: 'jobs', component: Hall },
      { path: '/:rest(.*)*', component: other },
      { path: '/slow', component: () => new Promise<RouteComponent>((done) => (arrive = done)) },
    ],
  })
  app = createApp({
    render: () =>
      h(RouterView, null, {
        default: ({ Component }: { Component: RouteComponent }) => h(KeepAlive, () => h(Component)),
      }),
  })
  app.use(createPinia()).use(router)
  await router.push(path)
  app.mount(document.createElement('div'))
  return router
}

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => app.unmount())

it('brings together what is changed at the same time', async () => {
  const router = await open('/dashboard/jobs?from=x')
  await Promise.all([
    address.changeQuery((query) => ({ ...query, city: '北京' })),
    address.changeQuery((query) => ({ ...query, viewJob: '3' })),
  ])
  expect(router.currentRoute.value.query).toEqual({ from: 'x', city: '北京', viewJob: '3' })
  expect(jobHallReturnPath(null)).toBe(router.currentRoute.value.fullPath)
})

it('leaves the address of other pages alone, and lets its user go to them', async () => {
  const router = await open('/dashboard/jobs?q=1')
  const leaving = router.push('/slow')
  await new Promise((done) => setTimeout(done))
  await address.changeQuery(() => ({ q: '2' }))
  arrive(other)
  await leaving
  expect(router.currentRoute.value.path).toBe('/slow')
  await address.changeQuery(() => ({ q: '2' }))
  expect(router.currentRoute.value.fullPath).toBe('/slow')
  expect(address.seen.value.query).toEqual({ q: '1' })

  await router.push('/dashboard/jobs?q=1')
  await address.changeQuery(() => ({ q: '2' }))
  expect(router.currentRoute.value.query).toEqual({ q: '2' })
})
