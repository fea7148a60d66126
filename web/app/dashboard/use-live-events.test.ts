import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { SseService } from '@/web/core/events/event-stream'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import { toast } from '@/web/ui/toast'
import { useLiveEvents } from './use-live-events'

function follow() {
  const app = createApp({})
  app.use(createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] }))
  const scope = effectScope()
  scope.run(() => app.runWithContext(useLiveEvents))
  return scope
}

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

  const scope = follow()
  await vi.waitFor(() => expect(profiles.loaded).toBe(true))
  scope.stop()
})

it('goes on asking a server that fails, and says so once', async () => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  vi.useFakeTimers()
  vi.spyOn(SseService, 'isConnected').mockReturnValue(true)
  for (const told of ['error', 'warn'] as const) vi.spyOn(console, told).mockReturnValue()
  const showError = vi.spyOn(toast, 'error')
  let isFailing = true
  const lists: Record<string, unknown> = {
    '/profiles': [],
    '/apply/tasks': { items: [], total: 0, page: 1, pageSize: 500, totalPages: 1 },
  }
  fakeNetwork(({ path }) => {
    const list = lists[path.split('?')[0]!]
    return isFailing && list ? refused(500) : answered(list ?? null)
  })
  const scope = follow()
  await vi.advanceTimersByTimeAsync(20_000)
  const [profiles, tasks] = [useProfileStore(), useTasksStore()]
  expect([profiles.loaded, tasks.loadError]).toEqual([false, true])
  expect(showError).toHaveBeenCalledTimes(2)
  isFailing = false
  await vi.advanceTimersByTimeAsync(5_000)
  expect([profiles.loaded, tasks.hasLoaded, tasks.loadError]).toEqual([true, true, false])
  scope.stop()
  vi.useRealTimers()
})
