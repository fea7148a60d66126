import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { InterviewReportDetail } from '@/web/model/interviews/report-requests'
import { toast } from '@/web/ui/toast'
import { useReportPage } from './use-report-page'

const ask = vi.hoisted(() => vi.fn<() => Promise<boolean>>(async () => true))
vi.mock('@/web/core/dialogs/open-confirm-dialog', () => ({
  openConfirmDialog: ask,
  openDestructiveConfirmDialog: ask,
}))

let calls: string[]
let status: string
let shared: object

async function open(path: string) {
  const page = { template: '<i />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/reports/:reportId', name: 'mianjing-report-detail', component: page },
      { path: '/share/:reportId', name: 'mianjing-report-public-detail', component: page },
    ],
  })
  await router.push(path)
  let shown!: ReturnType<typeof useReportPage>
  const setup = () => {
    shown = useReportPage()
    return () => null
  }
  mount({ setup }, { global: { plugins: [router] } })
  await vi.waitFor(() => expect(shown.report.value).not.toBeNull())
  calls.length = 0
  return shown
}

beforeEach(() => {
  vi.unstubAllGlobals()
  calls = []
  status = 'COMPLETED'
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  fakeNetwork(({ method, path }) => {
    if (path === '/tracking') return answered({ id: '1' })
    if (path.startsWith('/reports')) calls.push(`${method} ${path}`)
    if (path.endsWith('/refresh')) status = 'PROCESSING'
    if (method === 'DELETE') return refused(404)
    if (path.endsWith('/share')) return answered(shared)
    const report = { reportId: 'a', uid: 7, processingStatus: status }
    return answered(InterviewReportDetail.parse(report))
  })
})

it('asks before it renews a report, then loads it again under the same address', async () => {
  const shown = await open('/reports/a')
  ask.mockResolvedValueOnce(false)
  await shown.regenerate()
  expect(calls).toEqual([])
  await shown.regenerate()
  expect(calls).toEqual(['POST /reports/a/refresh', 'GET /reports/a'])
  expect(shown.status.value).toBe('PROCESSING')
})

it.each([
  ['basic', /只含题库和来源面经/],
  ['personalized', /^有效期至 [\d: -]+$/],
])('says what a %s link to a whole report shows', async (shareTier, told) => {
  const copied = vi.fn<(text: string) => Promise<void>>(async () => {})
  vi.stubGlobal('navigator', { clipboard: { writeText: copied } })
  const success = vi.spyOn(toast, 'success')
  shared = { reportId: 'a', publicUrl: 'https://x.example/1', shareExpiresAt: 1e12, shareTier }
  const shown = await open('/reports/a')
  await shown.share()
  expect(copied).toHaveBeenCalledWith('https://x.example/1')
  expect(success.mock.lastCall?.[1]?.description).toMatch(told)
})

it('tells how a link ends where nobody can end it', async () => {
  const failed = vi.spyOn(toast, 'error')
  const shown = await open('/reports/a')
  await shown.endSharing()
  expect(failed.mock.calls).toEqual([
    ['没能停止分享', { description: expect.stringMatching(/^链接一直有效；.*删除这份报告/) }],
  ])
})

it('lets visitors change nothing', async () => {
  status = 'FAILED'
  const shown = await open('/share/a')
  await Promise.all([shown.resume(), shown.regenerate(), shown.share()])
  expect(calls).toEqual([])
})

it('lets visitors read on when a login ends in another tab', async () => {
  const shown = await open('/share/a')
  useUserStore().clearSession()
  expect(shown.report.value?.reportId).toBe('a')
})
