import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { InterviewReport, ReportTier } from '@/web/model/interviews/interview-report'

/** What is written into a report, in this order. From `start` on it is about the user. */
export const ReportPiece = z.enum([
  'index',
  'summary',
  'start',
  'intro',
  'projects',
  'answers',
  'reverse',
])
export type ReportPiece = z.infer<typeof ReportPiece>

/** What a report says, and how far the making of it has got. */
export const ReportContent = InterviewReport.pick({
  expandedCompanies: true,
  expandedPositions: true,
  summary: true,
  selfIntroduction: true,
  projects: true,
  reverseQuestions: true,
  exclusiveQuestionIndex: true,
  subjectiveQAs: true,
  topDirections: true,
}).extend({
  /** Searched places, write-ups found and read, pieces written. */
  searched: z.number().default(0),
  articleIds: z.array(z.number()).default([]),
  read: z.number().default(0),
  written: z.array(ReportPiece).default([]),
})
export type ReportContent = z.infer<typeof ReportContent>

const StoredReport = InterviewReport.omit({ id: true, reportId: true, uid: true })
  .extend(ReportContent.shape)
  .extend({
    /** Stands in addresses; others' records name the report by its number. */
    id: z.string(),
    number: z.number(),
    /** The finished content, which is read until the one being made is whole. */
    whole: ReportContent.nullable().default(null),
    /** Names it in its public link. */
    shareKey: z.string().nullable().default(null),
    /** What the link was made for: it never shows more by itself. */
    shareTier: ReportTier.default('basic'),
  })

export const reportKinds = { reports: kind(StoredReport, '报告不存在或已删除') }
