import { TrackedPosition } from '@/web/model/position'
import { PositionEvent } from '@/web/model/position-event'

export function makePosition(known: Partial<TrackedPosition> = {}): TrackedPosition {
  return TrackedPosition.parse({
    id: 1,
    uid: 60001,
    title: '前端开发工程师（2027 届校招）',
    companyName: '青禾科技',
    city: '杭州',
    salary: '18k-28k',
    status: 'SCREENED',
    subStatus: 'SAVED',
    source: 'job_hall',
    createdAt: new Date(),
    updatedAt: new Date(),
    ...known,
  })
}

export function makePositionEvent(known: Partial<PositionEvent> = {}): PositionEvent {
  return PositionEvent.parse({
    id: 1,
    positionId: 1,
    kind: 'INTERVIEW',
    title: '一面',
    startsAt: new Date(),
    durationMinutes: 45,
    location: null,
    meetingUrl: null,
    note: null,
    completedAt: null,
    createdAt: new Date(),
    updatedAt: new Date(),
    ...known,
  })
}
