import type { PositionEvent } from '@/web/model/applications/position-event'
import type { SavedPosition } from './position-api'

/** Builders for tests: a case names only what it is about. */
export const savedPosition = (fields: Partial<SavedPosition> = {}): SavedPosition => ({
  id: 1,
  title: '前端开发',
  companyName: '青禾科技',
  status: 'INTERVIEWING',
  subStatus: 'FIRST_INTERVIEW',
  ...fields,
})

export const positionEvent = (fields: Partial<PositionEvent> = {}): PositionEvent => ({
  id: 1,
  positionId: 1,
  kind: 'INTERVIEW',
  title: '一面',
  startsAt: new Date('2026-10-01T10:00'),
  durationMinutes: 60,
  location: null,
  meetingUrl: null,
  note: null,
  completedAt: null,
  createdAt: new Date('2026-09-01T10:00'),
  updatedAt: new Date('2026-09-01T10:00'),
  ...fields,
})
