import type { Kept } from '@/platform/server/store/records'
import type { InterviewQuestion } from '@/web/model/interviews/interview-question'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { ReportPiece, reportKinds } from './kinds'
import type { WriteUp } from './write-ups/catalogue'

export type StoredReport = Kept<(typeof reportKinds)['reports']['schema']>
export type ReportChanges = Partial<Omit<StoredReport, 'id' | 'uid'>>

export interface ReportSource {
  report: StoredReport
  writeUps: WriteUp[]
  /** The most frequent first. */
  questions: InterviewQuestion[]
  /** Of the user it is fitted to. */
  profile: ProfileRecord | null
}

/** What becomes of a report once all is written. */
export const finished = (isPersonal: boolean, at: Date): ReportChanges => ({
  processingStatus: 'COMPLETED',
  processingStage: isPersonal ? 'completed' : 'waiting_personalization',
  progress: isPersonal ? '报告已生成' : '基础题库已完成，可补全个性化内容',
  reportTier: isPersonal ? 'personalized' : 'basic',
  personalizationAvailable: !isPersonal,
  processedAt: at,
  whole: null,
  personalizedAt: isPersonal ? at : null,
})

/** Writes one piece of a report. */
export type ReportWriter = (
  piece: ReportPiece,
  source: ReportSource,
) => ReportChanges | Promise<ReportChanges>

/** What was asked, by category and subcategory. */
export function indexQuestions({ questions }: ReportSource): ReportChanges {
  const index: Record<string, Record<string, string[]>> = {}
  const sizes = new Map<string, number>()
  for (const { category, subCategory, sourceId } of questions) {
    if (!subCategory) continue
    const name = category ?? '未分类'
    const part = (index[name] ??= {})
    ;(part[subCategory] ??= []).push(sourceId)
    sizes.set(name, (sizes.get(name) ?? 0) + 1)
  }
  const largest = [...sizes].toSorted(([a, m], [b, n]) => n - m || a.localeCompare(b, 'zh-CN'))
  return {
    exclusiveQuestionIndex: index,
    topDirections: largest.slice(0, 3).map(([name]) => name),
  }
}
