import { z } from 'zod'
import { TaskMessage } from '@/web/model/applications/task-message'
import { TaskRecording } from '@/web/model/browsers/recording'
import { CountInt, DateTime } from '@/web/model/field-types'

const Confidence = z.enum(['low', 'medium', 'high'])
/** Nothing is said without evidence. */
const evidenceIds = z.array(z.string().max(100)).min(1).max(8)

/** A piece of the recording or of the conversation that a finding rests on. */
export const ReviewEvidence = z.object({
  id: z.string(),
  timestamp: z.number(),
  kind: z.enum(['action', 'message', 'page', 'frame']),
  text: z.string(),
})
export type ReviewEvidence = z.infer<typeof ReviewEvidence>

export const ReviewFinding = z.object({
  kind: z.enum(['positive', 'negative', 'uncertain']),
  title: z.string().min(1).max(200),
  explanation: z.string().min(1).max(1500),
  suggestion: z.string().max(1000),
  confidence: Confidence,
  evidenceIds,
})
export type ReviewFinding = z.infer<typeof ReviewFinding>

/** How far the application got. */
export const ReviewStage = z.enum([
  'login',
  'captcha',
  'profile',
  'submission',
  'external',
  'expired',
  'completed',
  'unknown',
])
export type ReviewStage = z.infer<typeof ReviewStage>

/** What it was held up by. */
export const ReviewBlocker = z.enum([
  'qr_login',
  'sms_login',
  'credentials',
  'consent',
  'captcha',
  'interaction_error',
  'missing_profile',
  'form_unavailable',
  'expired_page',
  'external_application',
  'confirmation',
  'none',
  'unknown',
])
export type ReviewBlocker = z.infer<typeof ReviewBlocker>

export const ReviewFillAssessment = z.object({
  progress: z.enum(['none', 'partial', 'substantial', 'complete', 'unknown']),
  basis: z
    .enum(['execution', 'statement', 'unknown'])
    .describe('execution 需实际填写操作及核对证据，statement 仅有 Agent 陈述'),
  explanation: z.string().min(1).max(1000),
  evidenceIds,
})
export type ReviewFillAssessment = z.infer<typeof ReviewFillAssessment>

export const ReviewActivity = z.object({
  since: z.number().nullable(),
  state: z.enum(['observed', 'not_observed', 'unknown']),
  actions: CountInt,
  errors: CountInt,
  replies: CountInt,
})
export type ReviewActivity = z.infer<typeof ReviewActivity>

/** How much of the task the analysis has read. */
export const ReviewCoverage = z.object({
  totalMessages: CountInt,
  selectedMessages: CountInt,
  totalChunks: CountInt,
  readChunks: CountInt,
  failedChunks: CountInt,
  firstTimestamp: z.number().nullable(),
  lastTimestamp: z.number().nullable(),
})
export type ReviewCoverage = z.infer<typeof ReviewCoverage>

export const ModelUsage = z.object({
  inputTokens: CountInt,
  outputTokens: CountInt,
  totalTokens: CountInt,
})
export type ModelUsage = z.infer<typeof ModelUsage>

/** The short verdict. */
export const ReviewLightAssessment = z.object({
  stage: ReviewStage,
  blocker: ReviewBlocker,
  confidence: Confidence,
  needsReview: z.boolean(),
  fill: ReviewFillAssessment,
  /** Of what was analysed: the same input need not be read twice. */
  sourceFingerprint: z.string(),
  activity: ReviewActivity,
  coverage: ReviewCoverage,
  usage: ModelUsage.nullable().describe('网关未返回 usage 时为 null，不视为零消耗'),
  inputCharacters: CountInt,
  elapsedMs: z.number().min(0),
})
export type ReviewLightAssessment = z.infer<typeof ReviewLightAssessment>

const PlainReport = z.strictObject({
  summary: z.string().min(1).max(2000),
  findings: z.array(ReviewFinding).max(8),
  evidence: z.array(ReviewEvidence),
  limitations: z.array(z.string()),
  generatedAt: z.string(),
})

/** What an automatic analysis says of a task. */
export const TaskReviewReport = z.union([
  PlainReport.extend({ light: ReviewLightAssessment }),
  PlainReport,
])
export type TaskReviewReport = z.infer<typeof TaskReviewReport>

export const TaskReviewReportRun = z.object({
  id: z.string(),
  taskId: z.string(),
  status: z.enum(['RUNNING', 'SUCCEEDED', 'FAILED']),
  /** Of the instructions that the model was given. */
  promptVersion: z.string(),
  model: z.string(),
  report: TaskReviewReport.nullable(),
  error: z.string().nullable(),
  createdAt: z.string(),
  finishedAt: z.string().nullable(),
})
export type TaskReviewReportRun = z.infer<typeof TaskReviewReportRun>

/** What an analysis reads. */
export const TaskReplayBundle = z.object({
  task: z.object({
    id: z.string(),
    status: z.string(),
    company: z.string().nullable(),
    jobPosition: z.string().nullable(),
    serviceCompletedAt: DateTime.nullable(),
  }),
  recording: TaskRecording.nullable(),
  messages: z.array(TaskMessage),
})
export type TaskReplayBundle = z.infer<typeof TaskReplayBundle>
