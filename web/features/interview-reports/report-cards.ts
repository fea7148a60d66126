import type { InterviewReport } from '@/web/model/interviews/interview-report'
import type { Tone } from '@/web/ui/marks'

const DAY = 86_400_000

type CardState = 'PENDING' | 'PROCESSING' | 'COMPLETED' | 'FAILED' | 'waiting_personalization'

/** What a card shows; stopped and interrupted reports wait like new ones. */
export function cardStateOf({ processingStatus, processingStage }: InterviewReport): CardState {
  if (processingStatus === 'COMPLETED' && processingStage === 'waiting_personalization') {
    return 'waiting_personalization'
  }
  return processingStatus === 'INTERRUPTED' || processingStatus === 'CANCELED'
    ? 'PENDING'
    : processingStatus
}

export const cardBadges: Record<CardState, { title: string; tone: Tone }> = {
  PENDING: { title: '等待处理', tone: 'neutral' },
  PROCESSING: { title: 'AI 生成中', tone: 'accent' },
  COMPLETED: { title: '已完成', tone: 'success' },
  FAILED: { title: '生成失败', tone: 'danger' },
  waiting_personalization: { title: '待完善个性化', tone: 'warning' },
}

export const isNewReport = (
  { processingStatus, processedAt }: InterviewReport,
  now: number,
): boolean => processingStatus === 'COMPLETED' && !!processedAt && now - processedAt.getTime() < DAY

function rankOf({ processingStatus, processingStage }: InterviewReport): number {
  if (processingStatus === 'PROCESSING') return 1
  if (processingStatus === 'PENDING') return 2
  if (processingStage === 'waiting_personalization') return 3
  return processingStatus === 'FAILED' ? 4 : 5
}

/** What is under way first, then what waits for the user. */
export const inCardOrder = (reports: readonly InterviewReport[]): InterviewReport[] =>
  reports.toSorted(
    (a, b) =>
      rankOf(a) - rankOf(b) || (b.createdAt?.getTime() ?? 0) - (a.createdAt?.getTime() ?? 0),
  )

export const reportSteps = [
  { stage: 'crawling', label: '搜集面经', percent: 33 },
  { stage: 'processing_articles', label: '智能分析面经', percent: 66 },
  { stage: 'generating', label: '生成专属报告', percent: 90 },
] as const

export const stagePercent = (stage: InterviewReport['processingStage']): number =>
  stage === 'completed' ? 100 : (reportSteps.find((step) => step.stage === stage)?.percent ?? 0)
