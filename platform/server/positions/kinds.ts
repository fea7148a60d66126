import { kind } from '@/platform/server/store/records'
import { TrackedPosition } from '@/web/model/position'
import { PositionEvent } from '@/web/model/position-event'

export const positionKinds = {
  positions: kind(TrackedPosition, '岗位不存在或已删除'),
  positionEvents: kind(PositionEvent, '安排不存在或已删除'),
}
