import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useUserStore } from '@/web/core/session/user-store'
import { hallJob } from '@/web/features/job-hall/testing'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import JobPicks from './JobPicks.vue'
import OnboardingPage from './OnboardingPage.vue'

const uploadMaterial = vi.hoisted(() => vi.fn<() => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial }))

const at = '2026-12-31T08:00:00Z'
let progress: object
let resume: object | null
let sent: SentRequest[]
let answer: (request: SentRequest) => Response | undefined
let page: VueWrapper

const status = () =>
  answered({
    enabled: true,
    progress: OnboardingProgress.parse({ version: 1, startedAt: at, ...progress }),
    profileName: '产品经理 - 校招',
    resume,
  })

beforeAll(() => import('./OnboardingSetup.vue'), 60_000)
beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  progress = {}
  resume = null
  sent = []
  answer = () => undefined
  fakeNetwork((request) => {
    sent.push(request)
    const special = answer(request)
    if (special) return special
    if (request.path.startsWith('/user/onboarding')) return status()
    if (request.path.startsWith('/job-hall/facets')) return refused(404)
    return answered(request.path === '/profiles' ? [] : { id: 1 })
  })
})
afterEach(() => {
  page.unmount()
  vi.useRealTimers()
})

const component = { template: '<p />' }
const router = () =>
  createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component },
      { path: '/demo', name: 'demo', component },
    ],
  })
const button = (text: string) => page.findAll('button').find((found) => found.text() === text)
const actions = () => sent.flatMap(({ method, body }) => (method === 'PATCH' ? [body] : []))

it('keeps an uploaded résumé whose record could not be saved, and saves only that again', async () => {
  page = mount(OnboardingPage, { global: { plugins: [router()] } })
  await vi.waitFor(() => expect(page.find('input[type=file]').exists()).toBe(true))
  const submit = () => button('创建档案，下一步')!.element as HTMLButtonElement
  expect(submit().disabled).toBe(true)

  uploadMaterial.mockResolvedValue({ id: 9 })
  answer = ({ method }) => (method === 'PATCH' ? refused(500) : undefined)
  const input = page.get<HTMLInputElement>('input[type=file]')
  const file = new File(['陈晓雨'], 'r.pdf', { type: 'application/pdf' })
  Object.defineProperty(input.element, 'files', { value: [file] })
  await input.trigger('change')
  await vi.waitFor(() => expect(button('重新保存上传记录')).toBeDefined())

  answer = () => undefined
  resume = { id: 9, name: 'r.pdf', parseStatus: null, parseError: null }
  await button('重新保存上传记录')!.trigger('click')
  await vi.waitFor(() => expect(submit().disabled).toBe(false))
  expect(button('重新保存上传记录')).toBeUndefined()
  const record = { action: 'resume_uploaded', materialId: 9 }
  expect(actions()).toEqual([record, record])
  expect(uploadMaterial).toHaveBeenCalledOnce()
})

it('keeps what is being typed when the progress can no longer be read', async () => {
  page = mount(OnboardingPage, { global: { plugins: [router()] } })
  await vi.waitFor(() => expect(button('手机没有简历？快速建档')).toBeDefined())
  await button('手机没有简历？快速建档')!.trigger('click')
  await page.get('input[autocomplete=name]').setValue('陈晓雨')
  answer = () => refused(500)
  await useOnboardingStore()
    .refresh()
    .catch(() => {})
  await flushPromises()
  expect(page.text()).toContain('暂时无法读取引导进度')
  expect(page.get<HTMLInputElement>('input[autocomplete=name]').element.value).toBe('陈晓雨')
})

const recommended = (items: HallJob[], state: string) =>
  answered({ runId: 'r', items, status: state })
const searches = () => sent.filter(({ path }) => path.startsWith('/job-hall/recommendations'))

it('asks seven times at most for jobs that are still being looked for', async () => {
  vi.useFakeTimers()
  answer = ({ path }) => (path.startsWith('/job-hall') ? recommended([], 'generating') : undefined)
  page = mount(JobPicks, { props: { profileId: 1 }, global: { plugins: [router()] } })
  await vi.advanceTimersByTimeAsync(1_100)
  expect(searches()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(searches()).toHaveLength(7)
})

it('shows the first three jobs that can be applied for, each once', async () => {
  const job = (id: number, more = {}) =>
    hallJob({ id, title: `岗位 ${id}`, url: `https://a.example/${id}`, ...more })
  const items = [job(1, { status: 'closed' }), job(2), job(3, { url: '' }), job(2), job(4), job(5)]
  answer = ({ path }) =>
    path.startsWith('/job-hall') ? recommended([...items, job(6)], 'ready') : undefined
  page = mount(JobPicks, { props: { profileId: 1 }, global: { plugins: [router()] } })
  await vi.waitFor(() => expect(page.findAll('h2 a, h2 button')).toHaveLength(3))
  expect(page.findAll('h2 a, h2 button').map((title) => title.text())).toEqual(
    [2, 4, 5].map((id) => `岗位 ${id}`),
  )
})
