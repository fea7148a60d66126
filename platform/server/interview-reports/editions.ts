import type { ReportTier } from '@/web/model/interviews/interview-report'
import { ReportContent } from './kinds'
import type { ReportChanges, StoredReport } from './report-writer'

/** What a report begins with. */
const nothingYet: ReportContent = {
  expandedCompanies: [],
  expandedPositions: [],
  summary: null,
  selfIntroduction: null,
  projects: null,
  reverseQuestions: null,
  exclusiveQuestionIndex: null,
  subjectiveQAs: [],
  topDirections: [],
  searched: 0,
  articleIds: [],
  read: 0,
  written: [],
}

/** Puts the finished content aside, to be read while `begun` is worked on. */
export const beginAnew = (
  report: StoredReport,
  begun: Partial<ReportContent> = nothingYet,
): ReportChanges => ({
  whole: report.processingStatus === 'COMPLETED' ? ReportContent.parse(report) : report.whole,
  ...begun,
})

export const isReadable = ({ processingStatus, whole }: StoredReport): boolean =>
  processingStatus === 'COMPLETED' || whole !== null

/** The report as it is read: a new version shows only when it is whole. */
export const readableOf = (report: StoredReport): StoredReport => ({ ...report, ...report.whole })

const nothingPersonal = {
  summary: null,
  selfIntroduction: null,
  projects: null,
  reverseQuestions: null,
  subjectiveQAs: [],
}

/**
 * What the holders of its link read: the finished report, and of its user only what the link was
 * made for. They learn neither whose it is nor what its owner is doing to it.
 */
export function guestsViewOf(report: StoredReport): StoredReport {
  const isPersonal = report.reportTier === 'personalized' && report.shareTier === 'personalized'
  const reportTier: ReportTier = isPersonal ? 'personalized' : 'basic'
  return {
    ...readableOf(report),
    whole: null,
    ...(!isPersonal && nothingPersonal),
    uid: 0,
    profileId: null,
    jd: null,
    reportTier,
    processingStatus: 'COMPLETED',
    processingStage: isPersonal ? 'completed' : 'waiting_personalization',
    progress: null,
  }
}
