import { z } from 'zod'
import { DateTime, QueryNumber, pageOf } from '@/web/model/field-types'
import { InterviewQuestion, ReportArticle } from './interview-question'
import {
  InterviewReport,
  ReportProcessingStage,
  ReportProcessingStatus,
  ReportTier,
} from './interview-report'

export const ReportCreateRequest = z.object({
  companies: z.array(z.string()).min(1, '至少指定一个公司'),
  positions: z.array(z.string()).min(1, '至少指定一个职位'),
  jd: z.string().optional(),
  profileId: z.number().optional(),
})
export type ReportCreateRequest = z.infer<typeof ReportCreateRequest>

export const ReportPersonalizeRequest = z.object({ profileId: z.number().optional() })
export type ReportPersonalizeRequest = z.infer<typeof ReportPersonalizeRequest>

export const ReportListQuery = z.object({
  processingStatus: ReportProcessingStatus.optional(),
  page: QueryNumber.default(1),
  pageSize: QueryNumber.default(20),
})
export type ReportListQuery = z.infer<typeof ReportListQuery>

export const ReportListPage = pageOf(InterviewReport)
export type ReportListPage = z.infer<typeof ReportListPage>

/** What a public link shows, whatever the report gets later. Not every server keeps to one. */
const ShareTier = ReportTier.nullish()

export const InterviewReportDetail = InterviewReport.extend({
  /** The public link while the report is shared. */
  publicUrl: z.string().nullish(),
  shareTier: ShareTier,
  articleIds: z.array(z.number()).default([]),
  articles: z.array(ReportArticle).default([]),
  objectiveQuestions: z.array(InterviewQuestion).default([]),
})
export type InterviewReportDetail = z.infer<typeof InterviewReportDetail>

export const ReportShareResult = z.object({
  publicUrl: z.string(),
  shareExpiresAt: DateTime.nullish(),
  shareTier: ShareTier,
})
export type ReportShareResult = z.infer<typeof ReportShareResult>

/** Answer of the progress request and payload of a report's progress events. */
export const ReportProgressUpdate = z.object({
  reportId: z.string(),
  status: ReportProcessingStatus,
  stage: ReportProcessingStage.nullish(),
  /** Such as "处理文章 3/10". */
  progress: z.string().optional(),
})
export type ReportProgressUpdate = z.infer<typeof ReportProgressUpdate>
