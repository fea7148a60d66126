import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { toast } from '@/web/ui/toast'
import { useReportStore } from './report-store'
import { reportDetail } from './testing'

const sent: { request: SentRequest; answer: (response: Response) => void }[] = []
async function answer(path: string, response: Response): Promise<void> {
  const find = () => sent.findIndex(({ request }) => request.path.split('?')[0] === path)
  await vi.waitFor(() => expect(find()).toBeGreaterThanOrEqual(0))
  sent.splice(find(), 1)[0]!.answer(response)
  await new Promise((done) => setTimeout(done))
}

let store: ReturnType<typeof useReportStore>
async function openReport(fields = {}) {
  const loading = store.loadReportDetail('a')
  await answer('/reports/a', answered(reportDetail(fields)))
  await loading
}

beforeEach(() => {
  vi.restoreAllMocks()
  sent.length = 0
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  store = useReportStore()
  fakeNetwork((request) => new Promise((resolve) => sent.push({ request, answer: resolve })))
})

it('never shows a report under another one’s address', async () => {
  await openReport()
  const late = store.loadReportDetail('a')
  const next = store.loadReportDetail('b').catch((error: Error) => error.message)
  expect(store.currentReport).toBeNull()
  await answer('/reports/a', answered(reportDetail()))
  await late
  expect(store.currentReport).toBeNull()
  await answer('/reports/b', refused(404, { message: '报告不存在或已删除' }))
  expect(await next).toBe('报告不存在或已删除')
  expect([store.currentReport, store.detailLoading]).toEqual([null, false])
})

it('keeps the list when a load fails, and says so', async () => {
  const load = async (response: Response) => {
    const loading = store.loadReports()
    await answer('/reports', response)
    await loading
  }
  await load(answered({ items: [reportDetail()], total: 1, page: 1, pageSize: 20 }))
  await load(refused(400))
  expect([store.reports.length, store.loadFailed]).toEqual([1, true])
})

it('loads the content once more when a look at the progress sees the end', async () => {
  await openReport()
  const looking = store.loadReportProgress('a', { silent: true })
  const end = { reportId: 'a', status: 'COMPLETED', stage: 'completed', progress: '报告已生成' }
  await answer('/reports/a/progress', answered(end))
  await looking
  const processingStatus = 'COMPLETED'
  await answer('/reports/a', answered(reportDetail({ processingStatus, selfIntroduction: '我是' })))
  expect(store.currentReport?.selfIntroduction).toBe('我是')
})

it('tells each new status once', () => {
  const told = (['success', 'error', 'info'] as const).map((kind) => vi.spyOn(toast, kind))
  const hear = (status: 'FAILED' | 'COMPLETED', stage?: 'waiting_personalization', progress = '') =>
    store.handleReportProgress({ reportId: 'x', status, stage, progress })
  hear('FAILED', undefined, '模型没有回答')
  hear('FAILED', undefined, '仍然没有')
  hear('COMPLETED', 'waiting_personalization')
  hear('COMPLETED')
  expect(told.map(({ mock }) => mock.calls)).toEqual([
    [['面经报告已生成完成', { description: '现在可以查看完整报告与来源面经。' }]],
    [['面经报告生成失败', { description: '模型没有回答' }]],
    [],
  ])
})
