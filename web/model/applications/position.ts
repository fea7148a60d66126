import { z } from 'zod'
import { DateTime, PositiveInt, HttpUrlText } from '@/web/model/field-types'
import { RecommendationAttribution } from '@/web/model/jobs/recommendation'
import { PositionStage, PositionSubStatus } from './position-stage'

export const PositionSource = z.enum(['job_hall', 'manual', 'coach'])
export type PositionSource = z.infer<typeof PositionSource>

/** A position on the progress board. */
export const TrackedPosition = z.object({
  id: z.number().optional(),
  uid: z.number().nullish(),
  lang: z.string().nullish(),
  title: z.string().describe('职位名称'),
  url: z.string().nullish().describe('网申链接'),
  status: PositionStage.default('SCREENED').describe('看板列'),
  subStatus: PositionSubStatus.describe('列内详细求职状态'),
  closedReason: z.string().nullish().describe('已结束的原因'),
  requirement: z.string().nullish().describe('岗位要求'),
  companyId: z.string().nullish().describe('公司ID'),
  companyName: z.string().describe('公司名称'),
  companyDetail: z.string().nullish().describe('公司详情'),
  city: z.string().nullish().describe('工作城市'),
  salary: z.string().nullish().describe('薪资'),
  deadlineAt: DateTime.nullish().describe('网申截止时间'),
  note: z.string().nullish().describe('备注'),
  source: z.string().nullish().describe('加入来源 job_hall / manual / coach'),
  jobId: z.number().nullish().describe('岗位库 id'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type TrackedPosition = z.infer<typeof TrackedPosition>

export const PositionForm = z.object({
  title: z.string().trim().min(1, '职位名称不能为空').max(200),
  companyName: z.string().trim().min(1, '公司名称不能为空').max(200),
  url: z.union([z.literal(''), HttpUrlText]).optional(),
  requirement: z.string().max(20_000).optional(),
  companyDetail: z.string().optional(),
  city: z.string().max(100).nullish(),
  salary: z.string().max(100).nullish(),
  deadlineAt: DateTime.nullish(),
  note: z.string().max(5000).nullish(),
})
export type PositionForm = z.infer<typeof PositionForm>

export const PositionCreateRequest = PositionForm.extend({
  source: PositionSource.optional(),
  jobId: PositiveInt.optional(),
  recommendation: RecommendationAttribution.optional().describe(
    '来自推荐决策时必须透传，非推荐入口不传',
  ),
})
export type PositionCreateRequest = z.infer<typeof PositionCreateRequest>

export const PositionUpdateRequest = PositionForm.partial()
export type PositionUpdateRequest = z.infer<typeof PositionUpdateRequest>

/** What a job of the job hall needs to become a tracked position. Salaries are in yuan. */
export interface TrackableJob {
  id: number
  title: string
  company: string
  url: string
  snippet?: string | null
  cities: string[]
  salaryMin?: number | null
  salaryMax?: number | null
}

export function salaryRangeText(job: Pick<TrackableJob, 'salaryMin' | 'salaryMax'>): string | null {
  const bounds = [job.salaryMin, job.salaryMax].filter((bound) => !!bound)
  return bounds.map((bound) => `${Math.round(Number(bound) / 1000)}k`).join('-') || null
}

export function positionDraftFromJob(
  job: TrackableJob,
  source: PositionSource,
): PositionCreateRequest {
  return {
    title: job.title,
    companyName: job.company,
    ...(job.url && { url: job.url }),
    ...(job.snippet && { requirement: job.snippet }),
    city: job.cities.slice(0, 3).join(' / ') || null,
    salary: salaryRangeText(job),
    source,
    jobId: job.id,
  }
}
