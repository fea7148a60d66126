import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { InterviewReport } from '@/web/model/interview-report'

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

const StoredReport = InterviewReport.omit({ id: true, reportId: true, uid: true }).extend({
  /** Stands in addresses; others' records name the report by its number. */
  id: z.string(),
  number: z.number(),
  /** How far it has got: searched places, write-ups found and read, pieces written. */
  searched: z.number().default(0),
  articleIds: z.array(z.number()).default([]),
  read: z.number().default(0),
  written: z.array(ReportPiece).default([]),
  /** Names it in its public link. */
  shareKey: z.string().nullable().default(null),
})

export const reportKinds = { reports: kind(StoredReport, '报告不存在或已删除') }
