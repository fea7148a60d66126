import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { isProfileReady } from './profile-readiness'
import { useProfileStore } from './profile-store'

const profile = (id: number, more = {}) => ({
  id,
  uid: 7,
  name: `档案 ${id}`,
  hasData: false,
  activeResumeId: null,
  ...more,
})

const sent: SentRequest[] = []
let list: object[]
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.spyOn(console, 'error').mockReturnValue()
  useUserStore().setToken('mine')
  sent.length = 0
  list = [profile(1), profile(2, { isDefault: true }), profile(3)]
  fakeNetwork((request) => {
    sent.push(request)
    return answered(request.method === 'GET' ? list : null)
  })
})
afterEach(() => void Reflect.deleteProperty(window, 'vanduDesktop'))

const own = (id: number) => ({ id, name: '', ownerUid: 7 })

it.each([
  { when: 'nothing was chosen', known: null, current: 2 },
  { when: 'a listed one was kept', known: 3, current: 3 },
  { when: 'the kept one is gone', known: 9, current: 2 },
  { when: 'the client has selected another', known: 3, client: own(1), current: 1 },
  { when: 'the client’s choice is not listed', known: 3, client: own(9), current: null },
])('the current profile when $when', async ({ known, client, current }) => {
  if (client) Object.assign(window, { vanduDesktop: { getProfileSelection: async () => client } })
  const store = useProfileStore()
  store.currentProfileId = known
  await store.fetchProfiles()
  expect(store.currentProfileId).toBe(current)
  expect(store.loaded).toBe(true)
})

it('follows the client’s later choice for this user only', async () => {
  let choose: (selection: object) => void = () => {}
  const client = {
    getProfileSelection: async () => own(1),
    onProfileSelected: (listener: typeof choose) => (choose = listener),
  }
  Object.assign(window, { vanduDesktop: client })
  const store = useProfileStore()
  useUserStore().userInfo = { uid: 7 } as never
  await store.fetchProfiles()
  choose({ ...own(2), ownerUid: 8 })
  choose(own(9))
  expect(store.currentProfileId).toBe(1)
  choose(own(3))
  expect(store.currentProfileId).toBe(3)
})

it('switches by making the profile the default one, and asks for nothing needless', async () => {
  const store = useProfileStore()
  await store.fetchProfiles()
  sent.length = 0
  expect(await store.switchProfile(2)).toBe(true)
  expect(await store.switchProfile(9)).toBe(false)
  expect(sent).toEqual([])
  expect(await store.switchProfile(3)).toBe(true)
  expect(sent.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'POST /profiles/3/default',
    'GET /profiles',
  ])
  expect(store.currentProfileId).toBe(3)
})

it('drops the list of a load that a later one has overtaken', async () => {
  const answers: ((response: Response) => void)[] = []
  fakeNetwork(() => new Promise((resolve) => answers.push(resolve)))
  const store = useProfileStore()
  const loads = [store.fetchProfiles(), store.fetchProfiles()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!(answered([profile(5)]))
  answers[0]!(answered([profile(4)]))
  await Promise.all(loads)
  expect(store.profiles.map(({ id }) => id)).toEqual([5])
})

it('counts a profile as ready with content or a résumé, and whenever nobody can tell', async () => {
  list = [profile(1), profile(2, { activeResumeId: 8 }), profile(3, { hasData: true })]
  expect(await Promise.all([1, 2, 3, null].map(isProfileReady))).toEqual([false, true, true, false])
  fakeNetwork(() => refused(500))
  vi.useFakeTimers()
  const ready = isProfileReady(1)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(await ready).toBe(true)
})

it('switches to a new profile though the list was asked for again meanwhile', async () => {
  const answers: ((response: Response) => void)[] = []
  fakeNetwork(({ method }) =>
    method === 'GET' ? new Promise((resolve) => answers.push(resolve)) : answered(null),
  )
  const store = useProfileStore()
  const switched = store.fetchProfiles().then(() => store.switchProfile(5))
  // A save of the profile before ends now.
  void store.fetchProfiles()
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[0]!(answered([profile(4), profile(5)]))
  await new Promise((resolve) => setTimeout(resolve))
  answers[1]!(answered([profile(4), profile(5)]))
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!(answered([profile(4), profile(5)]))
  expect(await switched).toBe(true)
  expect(store.currentProfileId).toBe(5)
})
