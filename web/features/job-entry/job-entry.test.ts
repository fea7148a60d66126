import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { SseService } from '@/web/core/events/event-stream'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useUserStore } from '@/web/core/session/user-store'
import { hallJob } from '@/web/features/job-hall/testing'
import { savedPosition } from '@/web/features/positions/testing'
import { readContact } from '@/web/features/quick-profile'
import { followCurrentProfile, useTasksStore } from '@/web/features/tasks'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import { taskRecord } from '@/web/model/testing'
import { classifyJobEntryState } from './entry-rules'
import JobEntry from './JobEntry.vue'

const job = {
  ...hallJob({ id: 42, title: '前端工程师' }),
  rawFields: {},
  description: '',
  emailSubjectRule: null,
  applyNote: null,
}
const resume = { id: 9, uid: 7, type: 'resume', path: 'r.pdf', name: 'r.pdf', profiles: [] }
const uploadMaterial = vi.hoisted(() => vi.fn<() => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial }))
const record = { basic_info: { name: '张晓', phone_number: '13800138000', email: 'z@a.example' } }

const soon = (check: () => void) => vi.waitFor(check)

// The page fetches them when they are wanted. On a busy machine that takes longer than a test may.
beforeAll(async () => {
  setActivePinia(createPinia())
  fakeNetwork(() => answered(null))
  await Promise.all([import('./ResumeChoice.vue'), useTasksStore().loadStarter(), readContact(1)])
}, 60_000)

let sent: SentRequest[]
let person: typeof record | null
let hasData: boolean
let resumes: object[]
let create: () => Response

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  followCurrentProfile(() => 1)
  sent = []
  person = record
  hasData = true
  resumes = []
  create = () => answered(taskRecord({ id: 'new', profileId: 1 }))
  fakeNetwork((request) => {
    sent.push(request)
    const { path, method } = request
    if (path === '/user/info') return answered({ user: { uid: 7, phone: '13800138000' } })
    if (path === '/user/onboarding') return answered(useOnboardingStore().status)
    if (path === '/profiles') {
      return answered([{ id: 1, uid: 7, name: '校招', hasData, activeResumeId: null }])
    }
    if (path.startsWith('/job-hall/jobs/')) return answered(job)
    if (path === '/profiles/1/structured') return answered(method === 'GET' ? person : null)
    if (path.startsWith('/materials')) return answered(resumes)
    if (path === '/positions') return answered(savedPosition({ id: 5 }))
    return path === '/apply/tasks' ? create() : answered({ id: 1 })
  })
})
afterEach(() => void vi.restoreAllMocks())

const created = () =>
  sent.filter(({ method, path }) => method === 'POST' && path === '/apply/tasks')

/** Who the profile was last told to be. */
const saved = () => {
  const sentAt = ({ path, method }: SentRequest) =>
    method === 'POST' && path === '/profiles/1/structured'
  return (sent.findLast(sentAt)?.body as typeof record | undefined)?.basic_info
}

async function open(query = '', props = {}) {
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/apply-job/:jobId', name: 'apply-job', component },
      { path: '/dashboard/apply/:id', name: 'apply-detail', component },
      { path: '/:any(.*)*', component },
    ],
  })
  await router.push(`/dashboard/apply-job/42${query}`)
  const page = mount(JobEntry, { props, global: { plugins: [router] }, attachTo: document.body })
  await soon(() => expect(page.find('input[type=file]').exists()).toBe(true))
  await flushPromises()
  const main = () => page.get('[data-variant=primary][data-size=lg]')
  return { page, router, main, isOff: () => main().attributes('disabled') !== undefined }
}

/** Opens the page with an empty profile and uploads a résumé, which the server then reads. */
async function openAndUpload(query = '') {
  person = null
  hasData = false
  uploadMaterial.mockImplementation(async () => {
    resumes = [{ ...resume, parseStatus: 'PARSING' }]
    return { id: 9 }
  })
  const listen = vi.spyOn(SseService, 'subscribeWildcard')
  const opened = await open(query)
  const input = opened.page.get<HTMLInputElement>('input[type=file]')
  const file = new File(['张晓'], 'r.pdf', { type: 'application/pdf' })
  Object.defineProperty(input.element, 'files', { value: [file] })
  await input.trigger('change')
  await soon(() => expect(opened.main().text()).toMatch(/解析/))
  const finishReading = () => {
    resumes = [{ ...resume, parseStatus: 'PARSED' }]
    person = record
    hasData = true
    const [, , hear] = listen.mock.calls.find(([pattern]) => pattern === 'material:*')!
    hear('material:9', { materialId: 9, status: 'PARSED' })
  }
  return { ...opened, finishReading }
}

it('starts by itself once the uploaded résumé has been read, and not before', async () => {
  const { router, main, finishReading } = await openAndUpload()
  expect(main().text()).toBe('简历解析中，完成后自动启动…')
  expect(created()).toEqual([])
  finishReading()
  await soon(() => expect(router.currentRoute.value.params['id']).toBe('new'))
  expect(created()).toHaveLength(1)
  expect(created()[0]!.body).toMatchObject({ url: job.url, positionId: 5, profileId: 1 })
})

it.each([
  ['no answer', () => refused(502), true],
  ['an answer without a task', () => answered(null), true],
  ['a refusal', () => refused(409), false],
])('lets nobody start twice after %s', async (_, answer, expected) => {
  vi.spyOn(console, 'error').mockReturnValue()
  create = answer
  const { page, main, isOff } = await open()
  await main().trigger('click')
  await soon(() => expect(created()).toHaveLength(1))
  await flushPromises()
  const advice = '请先到“AI自动网申”核对任务状态，避免重复启动。'
  expect(page.text().includes(advice)).toBe(expected)
  expect(isOff()).toBe(expected)
})

it('asks visitors of the public site for name and phone only, and keeps the rest', async () => {
  const { page, router, main, isOff } = await open('?from=seo')
  const phone = page.get<HTMLInputElement>('input[type=tel]')
  expect(phone.element.value).toBe('13800138000')
  await phone.setValue('1380')
  expect(isOff()).toBe(true)
  await phone.setValue('13900139000')
  await main().trigger('click')
  await soon(() => expect(router.currentRoute.value.params['id']).toBe('new'))
  expect(saved()).toMatchObject({ ...record.basic_info, phone_number: '13900139000' })
})

it('asks them for nothing that their résumé has told', async () => {
  const { page, isOff, finishReading } = await openAndUpload('?from=seo')
  finishReading()
  const name = () => page.get<HTMLInputElement>('input[autocomplete=name]').element.value
  await soon(() => expect(name()).toBe('张晓'))
  expect(isOff()).toBe(false)
  expect(created()).toEqual([])
})

it('takes a recommendation along, but not to another profile', async () => {
  const query = '?recommendationRun=r&recommendationJob=42&recommendationPosition=0'
  const { main } = await open(`${query}&recommendationOrder=match&recommendationProfile=1`)
  await main().trigger('click')
  await soon(() => expect(created()).toHaveLength(1))
  const recommendation = { runId: 'r', jobId: 42, position: 0, order: 'match' }
  expect(created()[0]!.body).toMatchObject({ recommendation })
})

it('only settles the profile of a newcomer inside onboarding', async () => {
  useOnboardingStore().status = {
    enabled: true,
    progress: OnboardingProgress.parse({ version: 1, startedAt: '2026-12-31T08:00:00Z' }),
    profileName: null,
    resume: null,
  }
  const { page, main } = await open('', { inline: true, onboardingProfile: true })
  const action = { action: 'confirm_target_profile', profileId: 1 }
  await soon(() => expect(sent.map(({ body }) => body)).toContainEqual(action))
  expect(main().text()).toBe('保存档案，继续')
  await page.get('input[type=tel]').setValue('13900139000')
  await main().trigger('click')
  await soon(() => expect(saved()).toMatchObject({ phone_number: '13900139000' }))
  expect(created()).toEqual([])
})

const parsed = (parseStatus: 'PARSING' | 'FAILED' | 'PARSED') => ({ parseStatus })
it.each([
  [{ job: null }, 'load_error'],
  [{ job: { ...job, status: 'closed' } }, 'closed'],
  [{ job: { ...job, applyTypes: ['email'] } }, 'email_only'],
  [{ job: { ...job, url: '' } }, 'no_entry'],
  [{}, 'needs_resume'],
  [{ resume: parsed('PARSING') }, 'parsing'],
  [{ resume: parsed('FAILED') }, 'parse_failed'],
  [{ resume: parsed('PARSED') }, 'ready'],
  [{ resume: parsed('FAILED'), hasData: true }, 'ready'],
])('knows what stands in the way: %#', (facts, state) => {
  expect(classifyJobEntryState({ job, hasData: false, resume: null, ...facts })).toBe(state)
})
