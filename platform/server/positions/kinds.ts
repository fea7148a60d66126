import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { TrackedPosition } from '@/web/model/applications/position'
import { PositionEvent } from '@/web/model/applications/position-event'
import { PositionTimelineEntry } from '@/web/model/applications/position-timeline'
import { PreparationPack } from '@/web/model/interviews/interview-preparation'

const StoredTimelineEntry = PositionTimelineEntry.omit({ companyName: true, positionTitle: true })

const StoredPreparation = z.object({
  /** Of the event that it belongs to. */
  id: z.number(),
  positionId: z.number(),
  /** Counts the saves. */
  version: z.number(),
  preparation: PreparationPack,
})

export const positionKinds = {
  positions: kind(TrackedPosition, '岗位不存在或已删除'),
  positionEvents: kind(PositionEvent, '安排不存在或已删除'),
  positionTimeline: kind(StoredTimelineEntry, '记录不存在或已删除', 'positionId'),
  preparations: kind(StoredPreparation, '准备包不存在或已删除', 'positionId'),
}
