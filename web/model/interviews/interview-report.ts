import { z } from 'zod'
import { nullableText, required, textList } from '@/web/model/described-fields'
import { DateTime } from '@/web/model/field-types'

export const ReportProcessingStatus = z.enum([
  'PENDING',
  'PROCESSING',
  'COMPLETED',
  'FAILED',
  'INTERRUPTED',
  'CANCELED',
])
export type ReportProcessingStatus = z.infer<typeof ReportProcessingStatus>

/** In the order a report goes through them. The last one waits for the user's profile. */
export const ReportProcessingStage = z.enum([
  'crawling',
  'processing_articles',
  'generating',
  'completed',
  'waiting_personalization',
])
export type ReportProcessingStage = z.infer<typeof ReportProcessingStage>

export const ReportTier = z.enum(['basic', 'personalized'])
export type ReportTier = z.infer<typeof ReportTier>

// The counts in these descriptions guide the writer; a report with fewer items is still read.

export const ReportSummary = z.object({
  positionOverview: required('岗位概述'),
  matchAnalysis: required('匹配度分析'),
  careerProspects: required('职业前景'),
  strengths: z.array(z.string()).describe('优势 (3-5 条)'),
  weaknesses: z
    .array(z.object({ weakness: required('劣势'), solution: required('解决方案') }))
    .describe('劣势与解决方案 (2-3 条)'),
  answerStrategy: required('答题策略'),
})
export type ReportSummary = z.infer<typeof ReportSummary>

export const ReportProjectPrep = z.object({
  projectName: required('项目名称'),
  answer: required('项目描述 (STAR)'),
  potentialQuestions: z
    .array(z.object({ question: required('问题'), answer: required('回答') }))
    .describe('潜在面试问题 (3-5 个)'),
  keywords: z.array(z.string()).describe('技术关键词'),
})
export type ReportProjectPrep = z.infer<typeof ReportProjectPrep>

export const ReportSubjectiveAnswer = z.object({
  id: z.number().optional(),
  questionId: z.number().describe('问题ID'),
  question: required('问题内容'),
  keypoints: textList('要点'),
  answer: required('AI 个性化回答'),
})
export type ReportSubjectiveAnswer = z.infer<typeof ReportSubjectiveAnswer>

export const QuestionIndex = z
  .record(z.string(), z.record(z.string(), z.array(z.string())))
  .describe('分层分类索引 { 大类: { 子类: [sourceId] } }')
export type QuestionIndex = z.infer<typeof QuestionIndex>

/** What to expect at interviews for some companies and positions. */
export const InterviewReport = z.object({
  id: z.number().optional().describe('报告ID'),
  reportId: required('报告 UUID'),
  uid: z.number().describe('UID'),
  profileId: z.number().nullish().describe('关联档案ID'),
  companies: textList('目标公司'),
  positions: textList('目标职位'),
  jd: nullableText('职位描述'),
  expandedCompanies: textList('扩展公司关键词'),
  expandedPositions: textList('扩展职位关键词'),
  summary: ReportSummary.nullish().describe('报告摘要'),
  selfIntroduction: nullableText('自我介绍'),
  projects: z.array(ReportProjectPrep).nullish().describe('项目准备'),
  reverseQuestions: z.array(z.string()).nullish().describe('反问建议'),
  exclusiveQuestionIndex: QuestionIndex.nullish().describe('问题分层索引'),
  subjectiveQAs: z.array(ReportSubjectiveAnswer).optional().describe('主观问答列表'),
  processingStatus: ReportProcessingStatus.default('PENDING').describe('处理状态'),
  processingStage: ReportProcessingStage.nullish().describe('处理阶段'),
  progress: nullableText('实时进度文案'),
  reportTier: ReportTier.default('basic').describe('报告层级'),
  resumeReady: z.boolean().default(false).describe('是否具备简历输入'),
  personalizationAvailable: z.boolean().default(false).describe('是否可补全个性化内容'),
  topDirections: textList('当前重点方向'),
  shareExpiresAt: DateTime.nullish().describe('分享失效时间'),
  refreshSuggestedAt: DateTime.nullish().describe('建议刷新时间，仅详情返回，不影响永久查看'),
  processedAt: DateTime.nullish().describe('处理完成时间'),
  personalizedAt: DateTime.nullish().describe('个性化完成时间'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type InterviewReport = z.infer<typeof InterviewReport>

type WithoutDefault<Field> = Field extends z.ZodDefault<infer Plain> ? Plain : Field

function withoutDefaults<Shape extends z.ZodRawShape>(shape: Shape) {
  const fields = Object.entries(shape).map(([name, field]) => [
    name,
    field instanceof z.ZodDefault ? field.unwrap() : field,
  ])
  return Object.fromEntries(fields) as { [Name in keyof Shape]: WithoutDefault<Shape[Name]> }
}

/** Part of a report, as changes answer it. What it leaves out has not changed: no defaults here. */
export const InterviewReportChange = z.object(withoutDefaults(InterviewReport.shape)).partial()
export type InterviewReportChange = z.infer<typeof InterviewReportChange>
