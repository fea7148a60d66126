import type { ServerParts } from '@/platform/server/parts'
import { TrackedPosition } from '@/web/model/position'
import { PositionEvent } from '@/web/model/position-event'
import { findSubStatus, type PositionSubStatus } from '@/web/model/position-stage'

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

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** Place of the job in the sample list, state on the board, days since it was added. */
const tracked: [jobIndex: number, subStatus: PositionSubStatus, daysAgo: number][] = [
  [0, 'PREPARING', 1],
  [1, 'PREPARING', 1],
  [2, 'PREPARING', 2],
  [4, 'SAVED', 2],
  [9, 'SAVED', 3],
  [3, 'APPLIED', 4],
  [5, 'RESUME_SCREENING', 6],
  [7, 'FIRST_INTERVIEW', 12],
  [11, 'TEST', 9],
  [6, 'RESUME_REJECTED', 15],
]

/** A board in the middle of a season, for the sample account. */
export function addPositionSamples(
  { state, store, clock }: Pick<ServerParts, 'state' | 'store' | 'clock'>,
  uid: number,
) {
  const jobs = [...state.jobs.values()]
  const ids = tracked.map(([jobIndex, subStatus, daysAgo]) => {
    const job = jobs[jobIndex]!
    const { stage, closedReason } = findSubStatus(subStatus)
    const at = new Date(clock.now() - daysAgo * DAY)
    const { id: _, ...position } = makePosition({
      title: job.title,
      companyName: job.company,
      url: job.url,
      city: job.cities.join(' / '),
      salary: `${job.salaryMin! / 1000}k-${job.salaryMax! / 1000}k`,
      status: stage,
      subStatus,
      closedReason,
      jobId: job.id,
      createdAt: at,
      updatedAt: at,
    })
    return store.positions.put({ ...position, uid }).id
  })
  const plan = (place: number, inHours: number, known: Parameters<typeof makePositionEvent>[0]) => {
    const startsAt = new Date(clock.now() + inHours * HOUR)
    startsAt.setMinutes(0, 0, 0)
    const { id: _, ...event } = makePositionEvent({ positionId: ids[place], startsAt, ...known })
    store.positionEvents.put({ ...event, uid })
  }
  plan(7, 26, { title: '技术一面', meetingUrl: 'https://meet.example/8842', durationMinutes: 60 })
  plan(8, 52, { kind: 'TEST', title: '在线笔试', note: '提前 15 分钟进入考场' })
  plan(6, 74, { kind: 'FOLLOW_UP', title: '询问简历筛选进度', durationMinutes: 15 })
}
