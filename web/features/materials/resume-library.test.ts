import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useProfileStore } from '@/web/features/profiles'
import { toastOrders } from '@/web/ui/toast'
import { useResumeLibrary } from './use-resume-library'

vi.stubGlobal(
  'EventSource',
  class extends EventTarget {
    close() {}
  },
)

let scores: Record<number, number>
let parseStatus: string
let askedFor: string[]
beforeEach(async () => {
  localStorage.clear()
  setActivePinia(createPinia())
  toastOrders.value = []
  scores = { 1: 0, 2: 80 }
  parseStatus = 'PARSING'
  askedFor = []
  const profile = (id: number) => ({
    id,
    uid: 7,
    name: `档案 ${id}`,
    hasData: scores[id]! > 0,
    activeResumeId: null,
    completenessScore: scores[id],
  })
  const resume = { id: 31, uid: 7, type: 'resume', path: '', name: 'cv.pdf', profiles: [] }
  fakeNetwork(({ path }) => {
    if (path === '/profiles') return answered([profile(1), profile(2)])
    const profileId = /profileId=(\d)/.exec(path)?.[1]
    if (profileId) askedFor.push(profileId)
    return answered(profileId ? [] : [{ ...resume, parseStatus }])
  })
  await useProfileStore().fetchProfiles()
})

async function openLibrary(path: string) {
  const component = { template: '<p />' }
  const routes = [{ path: '/:all(.*)*', component }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(path)
  const opened: ReturnType<typeof useResumeLibrary>[] = []
  const setup = () => void opened.push(useResumeLibrary())
  mount({ ...component, setup }, { global: { plugins: [router] } })
  const [library] = opened as [(typeof opened)[number]]
  const known = { id: 31, name: 'cv.pdf', url: '', path: '', type: 'resume' } as const
  void library.noteUpload('resume', known)
  await vi.waitFor(() => expect(library.materials.value).toHaveLength(1))
  return { library, router }
}
const said = () => toastOrders.value.map((order) => ('title' in order ? order.title : ''))

it('leads on to the profile that the server has filled, with the way back', async () => {
  const { library, router } = await openLibrary('/resumes?next=/dashboard/apply-job/42')
  expect(library.pendingParse.value?.name).toBe('cv.pdf')
  scores[1] = 60
  parseStatus = 'PARSED'
  await library.reload()
  const { path, query } = await vi.waitFor(() => {
    expect(router.currentRoute.value.path).toBe('/dashboard/profile')
    return router.currentRoute.value
  })
  expect([path, query]).toEqual(['/dashboard/profile', { next: '/dashboard/apply-job/42' }])
  expect(said()).toEqual(['已用「cv.pdf」填好档案，检查一下有没有要改的'])
})

it('claims nothing about a profile that the upload was not for', async () => {
  const { library, router } = await openLibrary('/resumes')
  useProfileStore().currentProfileId = 2
  parseStatus = 'PARSED'
  await library.reload()
  // It goes on to ask whether the profile could be updated from it.
  await vi.waitFor(() => expect(askedFor).toEqual(['2']))
  await vi.waitFor(() => expect(library.importingResume.value).toBe(false))
  expect([said(), router.currentRoute.value.path]).toEqual([[], '/resumes'])
})
