import { formatDay, formatMoment } from '@/web/core/format-time'
import type { InterviewReportDetail } from '@/web/model/interviews/report-requests'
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

const hasContent = ({ summary, articles, objectiveQuestions }: InterviewReportDetail): boolean =>
  !!summary || articles.length + objectiveQuestions.length > 0

/** It can be read: also while it is made anew, when that has been stopped, and when nobody says how far it is. */
export const isReadable = (report: InterviewReportDetail): boolean =>
  report.processingStatus === 'COMPLETED' ||
  isWaitingForProfile(report) ||
  !!report.processedAt ||
  (report.processingStatus === 'PENDING' && hasContent(report))

/** It says nothing about its user yet. */
export const lacksPersonalPart = (report: InterviewReportDetail): boolean =>
  isWaitingForProfile(report) || report.personalizationAvailable

export function stateBadge(report: InterviewReportDetail): StateBadge | undefined {
  const { processingStatus } = report
  return isWaitingForProfile(report) && processingStatus !== 'COMPLETED'
    ? { label: '待补全个性化', tone: 'warning' }
    : badges[processingStatus]
}

/** When a report should be made anew, in words; null while there is none, or it is being done. */
export function refreshAdvice(report: InterviewReportDetail, now: number) {
  const { refreshSuggestedAt: at, processingStatus } = report
  if (!at || !isReadable(report) || processingStatus === 'PROCESSING') return null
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

/** What the holders of a new link will read. */
export function describeShared(report: InterviewReportDetail): string {
  const shown = '· 题库和来源面经\n· '
  const personal = '匹配与劣势分析、自我介绍、项目准备、问答和反问，其中有你的姓名、学校和经历'
  if (!lacksPersonalPart(report)) return `${shown}写给你的部分：${personal}`
  return report.shareTier
    ? `${shown}没有关于你的内容，以后补全的也不会出现在这个链接里`
    : `${shown}现在没有关于你的内容；链接有效期间补全的也会被看到：${personal}`
}

/** How a link ends that nobody can end before its time. */
export const howLinkEnds = ({ shareExpiresAt: at }: InterviewReportDetail): string =>
  `${at ? `链接到 ${formatMoment(at)} 自动失效` : '链接一直有效'}；要让它现在就打不开，可以删除这份报告。`

/** The link was made before the report had its part about the user, and keeps that back. */
export const sharesLess = (report: InterviewReportDetail): boolean =>
  report.shareTier === 'basic' && !lacksPersonalPart(report)
