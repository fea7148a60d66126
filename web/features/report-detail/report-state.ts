import { formatDay } from '@/web/core/format-time'
import type { InterviewReportDetail } from '@/web/model/report-requests'
import type { Tone } from '@/web/ui/marks'

interface StateBadge {
  label: string
  tone: Tone
}

const badges: Partial<Record<InterviewReportDetail['processingStatus'], StateBadge>> = {
  COMPLETED: { label: '已完成', tone: 'success' },
  PROCESSING: { label: '生成中', tone: 'accent' },
  INTERRUPTED: { label: '已中断', tone: 'warning' },
  CANCELED: { label: '已停止', tone: 'neutral' },
  FAILED: { label: '失败', tone: 'danger' },
}

export const isWaitingForProfile = ({ processingStage }: InterviewReportDetail): boolean =>
  processingStage === 'waiting_personalization'

/** Its questions and sources can be read. */
export const isReadable = (report: InterviewReportDetail): boolean =>
  report.processingStatus === 'COMPLETED' || isWaitingForProfile(report)

export function stateBadge(report: InterviewReportDetail): StateBadge | undefined {
  const { processingStatus } = report
  return isWaitingForProfile(report) && processingStatus !== 'COMPLETED'
    ? { label: '待补全个性化', tone: 'warning' }
    : badges[processingStatus]
}

/** When a report should be made anew, in words; null while nobody can read it. */
export function refreshAdvice(report: InterviewReportDetail, now: number) {
  const { refreshSuggestedAt: at } = report
  if (!at || !isReadable(report)) return null
  const isDue = at.getTime() < now
  const day = formatDay(at)
  return { isDue, label: isDue ? `建议刷新 · ${day}` : `下次建议刷新 ${day}` }
}

export const isLinkLive = (
  { publicUrl, shareExpiresAt }: InterviewReportDetail,
  now: number,
): boolean => !!publicUrl && (!shareExpiresAt || shareExpiresAt.getTime() > now)

export function shareLabel(report: InterviewReportDetail, isBusy: boolean, now: number): string {
  if (isLinkLive(report, now)) return isBusy ? '复制中...' : '复制分享链接'
  if (isBusy) return '生成中...'
  return report.publicUrl ? '重新生成分享链接' : '生成分享链接'
}
