import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import {
  bindHallLoginActionOwner,
  createHallLoginActionUrl,
} from '@/web/core/entry/hall-login-action'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import { taskRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import { hallJob } from './testing'
import { type JobHall, useJobHall } from './use-job-hall'

let sent: SentRequest[]
/** What the server answers in place of its usual answers, by method and path. */
let answers: Record<string, () => Response>
let hall: JobHall
let close = () => {}

const profile = {
  id: 7,
  uid: 60001,
  name: '前端',
  isDefault: true,
  hasData: true,
  activeResumeId: null,
  createdAt: 1,
  updatedAt: 1,
}
const position = {
  id: 5,
  uid: 60001,
  title: '前端',
  companyName: '青禾',
  status: 'SCREENED',
  subStatus: 'SAVED',
}
const noTasks = { items: [], total: 0, page: 1, pageSize: 500, totalPages: 0 }
const usual: Record<string, () => unknown> = {
  'GET /profiles': () => [profile],
  'GET /job-hall/profiles/7/preferences': () => JobPreferences.parse({ cities: ['杭州'] }),
  'GET /job-hall/profiles/8/preferences': () => JobPreferences.parse({ cities: ['南京'] }),
  'GET /job-hall/jobs': () => ({ items: [hallJob()], total: 1, runId: 'run' }),
  'GET /job-hall/public/jobs': () => ({ items: [hallJob()], total: 1 }),
  'GET /positions': () => [],
  'POST /positions': () => position,
  'POST /tracking': () => ({ id: 1 }),
  'GET /apply/tasks': () => noTasks,
  'POST /apply/tasks': () => taskRecord({ id: 'new', status: 'QUEUED', uid: 60001 }),
}

async function open(path: string) {
  const page = {
    name: 'JobHall',
    setup() {
      hall = useJobHall()
      void hall.filters.load()
      void hall.applying.start()
      return () => null
    },
  }
  const elsewhere = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/jobs', name: 'jobs', component: page },
      { path: '/dashboard/apply-job/:jobId', name: 'apply-job', component: elsewhere },
      { path: '/:other(.*)', component: elsewhere },
    ],
  })
  await router.push(path)
  const wrapper = mount(RouterView, { global: { plugins: [router] } })
  close = () => wrapper.unmount()
  await flushPromises()
  await vi.waitFor(() => expect(hall.state.isLoading.value).toBe(false))
  return router
}
const asked = (method: string, path: string) =>
  sent.filter((one) => one.method === method && one.path.split('?')[0] === path)

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  setActivePinia(createPinia())
  const user = useUserStore()
  user.setToken('mine')
  user.userInfo = { uid: 60001 } as typeof user.userInfo
  sent = []
  answers = {}
  fakeNetwork((request) => {
    sent.push(request)
    const call = `${request.method} ${request.path.split('?')[0]}`
    return answers[call]?.() ?? answered(usual[call]?.() ?? null)
  })
})
afterEach(() => close())

const keep = (filters: object) => {
  answers['GET /profiles/7/job-filters'] = () => answered({ filters, sort: 'top_match' })
}

it.each([
  ['', { city: '', q: '' }],
  ['?onboarding=jobs', { city: '', q: '' }],
  ['?type=social&postedWithin=7d&postedFrom=2026-10-01', { recruitType: 'social', postedFrom: '' }],
])(
  'leaves it to the server to rank by wishes, and begins with the address: %s',
  async (query, filters) => {
    if (query === '?onboarding=jobs') keep({ q: 'java' })
    const router = await open(`/dashboard/jobs${query}`)
    expect(hall.state.filters).toMatchObject(filters)
    expect(router.currentRoute.value.query).toMatchObject({ filters: 'custom', sort: 'auto' })
    expect(router.currentRoute.value.query).not.toHaveProperty('onboarding')
  },
)

it('begins with the kept filters, and offers to keep them again only once they differ', async () => {
  keep({ q: 'java', positions: ['运营'] })
  await open('/dashboard/jobs')
  const { filters } = hall
  expect(hall.state.filters).toMatchObject({ q: 'java', positions: '运营', postedFrom: '' })
  expect(filters.isChanged.value).toBe(false)
  filters.change({ ...hall.state.filters, q: '' })
  expect(filters.isChanged.value).toBe(true)

  answers['PUT /profiles/7/job-filters'] = () => refused(500)
  await filters.save()
  expect(filters.isChanged.value).toBe(true)
  delete answers['PUT /profiles/7/job-filters']
  await filters.save()
  expect(filters.isChanged.value).toBe(false)
  expect(asked('PUT', '/profiles/7/job-filters').at(-1)?.body).toEqual({
    filters: { positions: ['运营'] },
    sort: 'auto',
  })
})

it('takes the filters of a profile that is chosen anew, whatever the address says', async () => {
  await open('/dashboard/jobs?type=social')
  useProfileStore().currentProfileId = 8
  await vi.waitFor(() => expect(hall.state.filters.recruitType).toBe(''))
  expect(hall.state.filters.city).toBe('')
})

it('filters by the wishes as they are now, else leads to where they are stated', async () => {
  const path = 'GET /job-hall/profiles/7/preferences'
  answers[path] = () => answered(null)
  const router = await open('/dashboard/jobs')
  answers[path] = () => answered(JobPreferences.parse({ positions: ['运营'] }))
  await hall.filters.filterByPreferences()
  expect(hall.state.filters.positions).toBe('运营')

  answers[path] = () => answered(null)
  await hall.filters.filterByPreferences()
  expect(router.currentRoute.value).toMatchObject({
    path: '/dashboard/profile',
    query: { tab: 'preferences', next: expect.stringContaining('/dashboard/jobs?') as string },
  })
})

it('offers another try when the filters cannot be read, then goes on without them', async () => {
  answers['GET /profiles/7/job-filters'] = () => refused(500)
  await open('/dashboard/jobs')
  expect(hall.state.listError.value).toBe('暂时无法读取档案筛选，请重试')
  expect(asked('GET', '/job-hall/jobs')).toEqual([])
  await hall.filters.load()
  expect(hall.state.jobs.value).toHaveLength(1)
})

it('makes one position and one task of a double click', async () => {
  await open('/dashboard/jobs')
  const job = hall.state.jobs.value[0]!
  await Promise.all([hall.applying.apply(job), hall.applying.apply(job)])
  expect(asked('POST', '/positions')).toHaveLength(1)
  expect(asked('POST', '/apply/tasks').map(({ body }) => body)).toMatchObject([
    { positionId: 5, profileId: 7, recommendation: { runId: 'run', position: 0 } },
  ])
  expect([hall.applying.isApplied(job), hall.applying.isTracked(job)]).toEqual([true, true])
})

it('says why no task came of a job that has closed', async () => {
  answers['POST /apply/tasks'] = () => refused(409, { code: 'JOB_NOT_OPEN', message: '已下线' })
  const router = await open('/dashboard/jobs')
  const job = hall.state.jobs.value[0]!
  await hall.applying.apply(job)
  expect(hall.applying.notCreated.value).toEqual({ job, reason: '已下线' })
  expect(hall.applying.isApplied(job)).toBe(false)
  hall.applying.showOthers()
  await vi.waitFor(() => expect(hall.state.filters.companies).toEqual(['青禾科技有限公司']))
  expect(router.currentRoute.value.path).toBe('/dashboard/jobs')
})

it('sends who has no résumé yet to the start page of the job', async () => {
  answers['GET /profiles'] = () => answered([])
  const router = await open('/dashboard/jobs')
  await hall.applying.apply(hall.state.jobs.value[0]!)
  expect(router.currentRoute.value).toMatchObject({
    name: 'apply-job',
    query: { from: 'job_hall', recommendationRun: 'run' },
  })
  expect(asked('POST', '/positions')).toEqual([])
})

it.each([
  [['email'], '', 'emailJob'],
  [['qr'], '这个岗位没有网申入口，请按招聘公告的方式投递', ''],
])('has another way for jobs that take %j', async (applyTypes, message, key) => {
  const error = vi.spyOn(toast, 'error').mockReturnValue('')
  const router = await open('/dashboard/jobs')
  await hall.applying.apply(hallJob({ applyTypes }))
  await flushPromises()
  expect(error.mock.calls).toEqual(message ? [[message]] : [])
  expect(Object.keys(router.currentRoute.value.query).includes('emailJob')).toBe(key !== '')
  error.mockRestore()
})

it('goes on once with what a guest wanted before the login', async () => {
  const path = createHallLoginActionUrl('/dashboard/jobs?type=social', 'save-filters')
  bindHallLoginActionOwner(60001)
  const router = await open(path)
  await vi.waitFor(() => expect(asked('PUT', '/profiles/7/job-filters')).toHaveLength(1))
  expect(router.currentRoute.value.query).not.toHaveProperty('hallAction')
  close()
  await open(path)
  await flushPromises()
  expect(asked('PUT', '/profiles/7/job-filters')).toHaveLength(1)
})

it('asks a guest to log in, and leads to what they wanted', async () => {
  const user = useUserStore()
  user.clearSession()
  await open('/dashboard/jobs?city=杭州')
  expect(hall.state.sort.value).toBe('recent')
  const targetOf = async (act: () => unknown) => {
    await act()
    return new URL(hall.guests.loginTarget.value!, 'http://x')
  }
  const job = hallJob({ id: 12 })
  expect((await targetOf(() => hall.applying.apply(job))).pathname).toBe('/dashboard/apply-job/12')
  const email = await targetOf(() => hall.applying.apply({ ...job, applyTypes: ['email'] }))
  expect(Object.fromEntries(email.searchParams)).toMatchObject({ city: '杭州', emailJob: '12' })
  const follow = await targetOf(() => hall.applying.track(job))
  expect(Object.fromEntries(follow.searchParams)).toMatchObject({
    hallAction: 'track',
    hallJob: '12',
  })

  // The login in the frame reaches this page before the frame can lead on.
  const assign = vi.spyOn(location, 'assign').mockReturnValue()
  user.setToken('theirs')
  const redirect = `${follow.pathname}${follow.search}`
  expect(assign).toHaveBeenCalledWith(`/auth?${new URLSearchParams({ redirect })}`)
})
