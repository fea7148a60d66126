import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { onPush } from '@/web/core/events/on-push'
import { getReport, useReportStore } from '@/web/features/interview-reports'
import { type ReportItem, reportTargetNames } from '@/web/features/todos'
import { reportPushes } from '@/web/model/calls/reports'
import type { ReportProgressUpdate } from '@/web/model/report-requests'
import { toast } from '@/web/ui/toast'

/** Hands what happens to interview reports to their store, and tells of their end. */
export function useReportEvents(offer: (report: ReportItem) => void): void {
  const reports = useReportStore()
  const router = useRouter()

  /** It waits to be fitted to the user. */
  async function offerFitting(reportId: string): Promise<void> {
    const isThis = (report: { reportId: string } | null) => report?.reportId === reportId
    const known = [...reports.reports, reports.currentReport].find(isThis)
    const names = reportTargetNames(known ?? (await getReport(reportId)))
    offer({ kind: 'report', reportId, since: new Date().toISOString(), ...names })
  }

  function take(update: ReportProgressUpdate): void {
    reports.handleReportProgress(update)
    const { reportId, status, stage, progress } = update
    const run = () => void router.push({ name: 'mianjing-report-detail', params: { reportId } })
    if (status === 'FAILED') {
      const description = progress || '请进入详情查看失败状态并重新生成。'
      toast.error('面经报告生成失败', { description, action: { label: '查看详情', run } })
    } else if (status === 'COMPLETED' && stage === 'waiting_personalization') {
      offerFitting(reportId).catch(() => {})
    } else if (status === 'COMPLETED') {
      const description = '现在可以查看专属报告、题库与来源面经。'
      toast.success('面经报告已完成', { description, action: { label: '查看报告', run } })
    }
  }
  onScopeDispose(onPush(reportPushes.update, take))
}
