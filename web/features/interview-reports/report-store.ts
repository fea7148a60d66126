import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'
import type { CallOptions } from '@/web/core/api/calls'
import { tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type {
  InterviewReport,
  InterviewReportChange,
} from '@/web/model/interviews/interview-report'
import type {
  InterviewReportDetail,
  ReportCreateRequest,
  ReportListQuery,
  ReportPersonalizeRequest,
  ReportProgressUpdate,
} from '@/web/model/interviews/report-requests'
import { toast } from '@/web/ui/toast'
import { getReport, personalizeReport, reportApi } from './report-api'
import { announceReport } from './report-notices'

const statusKey = ({ status, stage }: ReportProgressUpdate) => `${status}:${stage ?? ''}`

/** The user's interview reports, and the one that is open. */
export const useReportStore = defineStore('report', () => {
  const user = useUserStore()
  const lists = createFence(() => user.account)
  const details = createFence()

  const reports = shallowRef<InterviewReport[]>([])
  const total = ref(0)
  /** The last page that is shown; all before it are, too. */
  const page = ref(1)
  const pageSize = ref(20)
  const loading = ref(false)
  /** The last list could not be loaded; `reports` is what was known before. */
  const loadFailed = ref(false)
  const hasLoaded = ref(false)

  const currentReport = shallowRef<InterviewReportDetail | null>(null)
  const detailLoading = ref(false)
  const currentProgress = ref('')
  /** What the page shows or is about to: a share link's visitors read it by another call. */
  let opened: { reportId: string; isShared: boolean } | null = null

  /** What was told last of each report. */
  const seenStatusKeys = new Map<string, string>()

  async function loadReports(filters: Partial<ReportListQuery> = {}): Promise<void> {
    const current = lists.enter()
    loading.value = true
    try {
      const pages = await Promise.all(
        Array.from({ length: page.value }, (_, before) =>
          reportApi.list({ query: { page: before + 1, pageSize: pageSize.value, ...filters } }),
        ),
      )
      if (!current()) return
      // A report that was added meanwhile moves the others on: one may come on two pages.
      const found = pages.flatMap(({ items }) => items)
      reports.value = [...new Map(found.map((report) => [report.reportId, report])).values()]
      total.value = pages[0]!.total
      loadFailed.value = false
      hasLoaded.value = true
    } catch (error) {
      if (current()) loadFailed.value = tellInPlace(error, true)
    } finally {
      if (current()) loading.value = false
    }
  }

  async function loadMoreReports(): Promise<void> {
    page.value = Math.ceil(reports.value.length / pageSize.value) + 1
    await loadReports()
  }

  function closeReport(): void {
    details.enter()
    opened = null
    currentReport.value = null
    currentProgress.value = ''
    detailLoading.value = false
  }

  async function openReport(reportId: string, isShared: boolean): Promise<void> {
    // Another report's content must not stand under this one's address, whatever becomes of it.
    if (opened?.reportId !== reportId || opened.isShared !== isShared) closeReport()
    opened = { reportId, isShared }
    const current = details.enter()
    detailLoading.value = true
    try {
      const report = await (isShared
        ? reportApi.readShared({ reportId }, { silent: true })
        : getReport(reportId))
      if (!current()) return
      currentReport.value = report
      currentProgress.value = report.progress ?? ''
    } catch (error) {
      if (current()) throw error
    } finally {
      if (current()) detailLoading.value = false
    }
  }
  const loadReportDetail = (reportId: string) => openReport(reportId, false)
  const loadPublicReportDetail = (reportId: string) => openReport(reportId, true)

  function changeCurrent(reportId: string, changes: Partial<InterviewReportDetail>): void {
    if (currentReport.value?.reportId !== reportId) return
    currentReport.value = { ...currentReport.value, ...changes }
  }

  /** Each stage leaves content behind that the page doesn't know yet. */
  function reloadContent(isFinished: boolean): void {
    if (!opened) return
    openReport(opened.reportId, opened.isShared).catch(() => {
      if (!isFinished) return
      toast.error('报告详情刷新失败', { description: '请重新打开报告查看最新内容。' })
    })
  }

  function takeProgress(update: ReportProgressUpdate): void {
    const { reportId, status, stage, progress } = update
    if (currentReport.value?.reportId !== reportId) return
    const { processingStatus, processingStage } = currentReport.value
    changeCurrent(reportId, {
      processingStatus: status,
      processingStage: stage,
      ...(progress !== undefined && { progress }),
    })
    if (progress !== undefined) currentProgress.value = progress
    if (status !== processingStatus || stage !== processingStage) {
      reloadContent(status === 'COMPLETED')
    }
  }

  async function loadReportProgress(
    reportId: string,
    options?: CallOptions,
  ): Promise<ReportProgressUpdate> {
    const current = details.join()
    const update = await reportApi.progress({ reportId }, options)
    const stage = update.stage ?? currentReport.value?.processingStage
    if (current()) takeProgress({ ...update, stage })
    return update
  }

  async function create(request: ReportCreateRequest): Promise<InterviewReport> {
    const report = await reportApi.create({ body: request })
    toast.success('报告创建成功', { description: '正在后台生成中...' })
    void loadReports()
    return report
  }

  async function personalize(reportId: string, body: ReportPersonalizeRequest = {}) {
    const change = await personalizeReport(reportId, body)
    toast.success('已开始补全个性化内容')
    takeChange(reportId, change)
    void loadReports()
    return change
  }

  /** `text` stands in place of the server's words until it has new ones. */
  function takeChange(reportId: string, change: InterviewReportChange, text = change.progress) {
    if (currentReport.value?.reportId !== reportId) return
    changeCurrent(reportId, { ...change, progress: text })
    currentProgress.value = text ?? ''
  }

  async function share(reportId: string) {
    const shared = await reportApi.share({ reportId })
    const { publicUrl, shareExpiresAt, shareTier } = shared
    changeCurrent(reportId, { publicUrl, shareExpiresAt, shareTier })
    return shared
  }

  async function endSharing(reportId: string): Promise<void> {
    await reportApi.endSharing({ reportId }, { silent: true })
    changeCurrent(reportId, { publicUrl: null, shareExpiresAt: null })
  }

  async function cancel(reportId: string) {
    const change = await reportApi.cancel({ reportId })
    takeChange(reportId, change, '已停止当前生成任务，可稍后继续处理。')
    void loadReports()
    return change
  }

  async function resume(reportId: string) {
    const change = await reportApi.resume({ reportId, body: {} })
    takeChange(reportId, change, '已重新进入处理队列，正在继续上次进度...')
    void loadReports()
    return change
  }

  async function remove(reportId: string): Promise<void> {
    await reportApi.remove({ reportId })
    reports.value = reports.value.filter((report) => report.reportId !== reportId)
    total.value--
    if (currentReport.value?.reportId === reportId) closeReport()
  }

  /** Takes what the server tells of a report under way; `show` opens it from the news of its end. */
  function handleReportProgress(update: ReportProgressUpdate, show?: () => void): void {
    const { reportId, status, stage } = update
    reports.value = reports.value.map((report) => {
      if (report.reportId !== reportId) return report
      // The card of a failed report gives it as the reason.
      const progress = update.progress ?? report.progress
      return { ...report, processingStatus: status, processingStage: stage, progress }
    })
    takeProgress(update)
    const key = statusKey(update)
    if (seenStatusKeys.get(reportId) === key) return
    seenStatusKeys.set(reportId, key)
    announceReport(update, show)
  }

  function forget(): void {
    lists.enter()
    // A share link's visitors read on, whoever signs out in another tab.
    if (!opened?.isShared) closeReport()
    reports.value = []
    total.value = 0
    page.value = 1
    loading.value = false
    loadFailed.value = false
    hasLoaded.value = false
    seenStatusKeys.clear()
  }
  watch(() => user.account, forget, { flush: 'sync' })

  return {
    reports,
    total,
    page,
    pageSize,
    loading,
    loadFailed,
    hasLoaded,
    currentReport,
    detailLoading,
    currentProgress,
    loadReports,
    loadMoreReports,
    loadReportDetail,
    loadPublicReportDetail,
    loadReportProgress,
    create,
    personalize,
    share,
    endSharing,
    cancel,
    resume,
    remove,
    handleReportProgress,
  }
})
