import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { onPush } from '@/web/core/events/on-push'
import { getReport, useReportStore } from '@/web/features/interview-reports'
import { type ReportItem, reportTargetNames } from '@/web/features/todos'
import { reportPushes } from '@/web/model/calls/reports'
import type { ReportProgressUpdate } from '@/web/model/interviews/report-requests'

/** Hands what happens to interview reports to their store, which tells of their end. */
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
    const { reportId, status, stage } = update
    reports.handleReportProgress(
      update,
      () => void router.push({ name: 'mianjing-report-detail', params: { reportId } }),
    )
    if (status === 'COMPLETED' && stage === 'waiting_personalization') {
      offerFitting(reportId).catch(() => {})
    }
  }
  onScopeDispose(onPush(reportPushes.update, take))
}
