import { z } from 'zod'
import { noteOther } from '@/web/model/other-words'

/** Columns of the progress board, in board order. */
export const PositionStage = z.enum(['SCREENED', 'APPLIED', 'INTERVIEWING', 'OFFER', 'CLOSED'])
export type PositionStage = z.infer<typeof PositionStage>

export const PositionClosedReason = z.enum(['RESUME', 'TEST', 'INTERVIEW', 'GAVE_UP', 'OTHER'])
export type PositionClosedReason = z.infer<typeof PositionClosedReason>

interface StatusRow {
  value: string
  label: string
  stage: PositionStage
  closedReason?: PositionClosedReason
}

// Pages offer the sub-statuses of a stage in the order of these rows.
const statusRows = [
  { value: 'SAVED', label: '收藏', stage: 'SCREENED' },
  { value: 'PREPARING', label: '准备投递', stage: 'SCREENED' },
  { value: 'APPLIED', label: '已投递', stage: 'APPLIED' },
  { value: 'RESUME_SCREENING', label: '简历筛选中', stage: 'APPLIED' },
  { value: 'TEST', label: '笔试', stage: 'INTERVIEWING' },
  { value: 'INTERVIEW', label: '面试中（轮次未定）', stage: 'INTERVIEWING' },
  { value: 'FIRST_INTERVIEW', label: '一面', stage: 'INTERVIEWING' },
  { value: 'SECOND_INTERVIEW', label: '二面', stage: 'INTERVIEWING' },
  { value: 'THIRD_INTERVIEW', label: '三面', stage: 'INTERVIEWING' },
  { value: 'FINAL_INTERVIEW', label: '终面', stage: 'INTERVIEWING' },
  { value: 'OFFER', label: 'Offer', stage: 'OFFER' },
  { value: 'SIGNED', label: '已签约', stage: 'OFFER' },
  { value: 'RESUME_REJECTED', label: '简历未通过', stage: 'CLOSED', closedReason: 'RESUME' },
  { value: 'TEST_REJECTED', label: '笔试未通过', stage: 'CLOSED', closedReason: 'TEST' },
  {
    value: 'INTERVIEW_REJECTED',
    label: '面试未通过（轮次未定）',
    stage: 'CLOSED',
    closedReason: 'INTERVIEW',
  },
  { value: 'FIRST_REJECTED', label: '一面未通过', stage: 'CLOSED', closedReason: 'INTERVIEW' },
  { value: 'SECOND_REJECTED', label: '二面未通过', stage: 'CLOSED', closedReason: 'INTERVIEW' },
  { value: 'THIRD_REJECTED', label: '三面未通过', stage: 'CLOSED', closedReason: 'INTERVIEW' },
  { value: 'FINAL_REJECTED', label: '终面未通过', stage: 'CLOSED', closedReason: 'INTERVIEW' },
  { value: 'GAVE_UP', label: '主动放弃', stage: 'CLOSED', closedReason: 'GAVE_UP' },
  { value: 'REJECTED', label: '已拒 / 其他结束', stage: 'CLOSED', closedReason: 'OTHER' },
] as const satisfies readonly StatusRow[]

export const PositionSubStatus = z.enum(statusRows.map((row) => row.value))
export type PositionSubStatus = z.infer<typeof PositionSubStatus>

export interface JobStatusDefinition extends Readonly<StatusRow> {
  readonly value: PositionSubStatus
}

export const jobStatusDefinitions: readonly JobStatusDefinition[] = statusRows

export const stageDefaultSubStatus: Readonly<Record<PositionStage, PositionSubStatus>> = {
  SCREENED: 'SAVED',
  APPLIED: 'APPLIED',
  INTERVIEWING: 'INTERVIEW',
  OFFER: 'OFFER',
  CLOSED: 'REJECTED',
}

noteOther(PositionSubStatus.options, (position) => {
  const { data: stage = 'SCREENED' } = PositionStage.safeParse(Reflect.get(position, 'status'))
  return stageDefaultSubStatus[stage]
})

export function findSubStatus(value: string): JobStatusDefinition {
  const row = jobStatusDefinitions.find((definition) => definition.value === value)
  if (!row) throw new Error('无效的详细求职状态')
  return row
}

export const PositionStageMove = z.object({
  status: PositionStage,
  subStatus: PositionSubStatus.optional().describe(
    '列内状态；未提供时采用该列默认状态，不推断轮次',
  ),
  closedReason: PositionClosedReason.optional(),
})
export type PositionStageMove = z.infer<typeof PositionStageMove>
