import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useProfileStore } from '@/web/features/profiles'
import { useLiveEvents } from './use-live-events'

it('reads the profiles again that could not be read at first', async () => {
  setActivePinia(createPinia())
  let isDown = true
  fakeNetwork(() => {
    if (isDown) throw new TypeError('Failed to fetch')
    return answered([])
  })
  for (const told of ['error', 'warn'] as const) vi.spyOn(console, told).mockReturnValue()
  const profiles = useProfileStore()
  await profiles.fetchProfiles()
  expect(profiles.loaded).toBe(false)
  isDown = false

  const app = createApp({})
  app.use(createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] }))
  const scope = effectScope()
  scope.run(() => app.runWithContext(useLiveEvents))
  await vi.waitFor(() => expect(profiles.loaded).toBe(true))
  scope.stop()
})
