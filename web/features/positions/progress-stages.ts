import {
  type PositionEventKind,
  positionEventLabels,
} from '@/web/model/applications/position-event'
import {
  jobStatusDefinitions,
  type PositionStage,
  type PositionSubStatus,
} from '@/web/model/applications/position-stage'
import type { TaskStatus } from '@/web/model/applications/task'
import type { Mark, Tone } from '@/web/ui/marks'

export interface ProgressStage {
  value: PositionStage
  label: string
  hint: string
  mark: Mark
}

/** In the order of the way; the last one stands apart from the board's columns. */
export const progressStages = [
  { value: 'SCREENED', label: '待投递', hint: '把心动机会变成行动', mark: 'sky' },
  { value: 'APPLIED', label: '已投递', hint: '留意招聘方的后续反馈', mark: 'sand' },
  { value: 'INTERVIEWING', label: '面试中', hint: '为下一次沟通做好准备', mark: 'plum' },
  { value: 'OFFER', label: '已获 Offer', hint: '认真比较每一份收获', mark: 'moss' },
  { value: 'CLOSED', label: '已结束', hint: '未通过或已放弃的机会', mark: 'slate' },
] as const satisfies readonly ProgressStage[]

export const openStages = progressStages.filter(({ value }) => value !== 'CLOSED')

export const statusesOf = (stage: PositionStage) =>
  jobStatusDefinitions.filter((status) => status.stage === stage)

const closedStatuses = statusesOf('CLOSED')

export const findStage = (value: PositionStage): ProgressStage =>
  progressStages.find((stage) => stage.value === value) ?? progressStages[0]

export const positionEventKinds: readonly {
  value: PositionEventKind
  label: string
  tone: Tone
}[] = [
  { value: 'INTERVIEW', label: positionEventLabels.INTERVIEW, tone: 'accent' },
  { value: 'TEST', label: positionEventLabels.TEST, tone: 'plum' },
  { value: 'FOLLOW_UP', label: positionEventLabels.FOLLOW_UP, tone: 'neutral' },
  { value: 'OFFER', label: positionEventLabels.OFFER, tone: 'accent' },
  { value: 'OTHER', label: positionEventLabels.OTHER, tone: 'neutral' },
]

const positionSourceLabels: Record<string, string> = {
  job_hall: '岗位大厅',
  manual: '手动添加',
  coach: '求职助手',
}
export const positionSourceLabel = (source: string | null | undefined): string | undefined =>
  positionSourceLabels[source ?? '']

const taskStatusLabels: Record<string, string> = {
  QUEUED: '排队中',
  IDLE: '待你处理',
  RUNNING: '正在自动投递',
  SUCCEEDED: '自动投递成功',
  CLOSED: '投递任务已关闭',
} satisfies Record<TaskStatus, string>
/** Of the application that belongs to a position. */
export const taskStatusLabel = (status: TaskStatus | undefined): string =>
  status ? (taskStatusLabels[status] ?? status) : ''

/** Under it a dragged card carries its position's id. */
export const POSITION_DATA_TYPE = 'application/x-vandu-position'

/** Why it will have ended, as far as its last state tells. */
export function suggestClosedStatus(subStatus: PositionSubStatus): PositionSubStatus {
  if (subStatus === 'TEST') return 'TEST_REJECTED'
  const rejected = subStatus.replace('_INTERVIEW', '_REJECTED')
  const known = closedStatuses.find(({ value }) => value === rejected)
  return known?.value ?? 'REJECTED'
}
