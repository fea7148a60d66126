import { FIRST_JOB } from '@/platform/server/jobs/samples'
import type { ServerParts } from '@/platform/server/parts'
import { TrackedPosition } from '@/web/model/applications/position'
import { PositionEvent } from '@/web/model/applications/position-event'
import { findSubStatus, type PositionSubStatus } from '@/web/model/applications/position-stage'

function makePosition(known: Partial<TrackedPosition> = {}): TrackedPosition {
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

function makePositionEvent(known: Partial<PositionEvent> = {}): PositionEvent {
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

const DAY = 86_400_000

interface Tracked {
  /** Place in the list of sample jobs. */
  job: number
  /** Where it has been on the board, the present state last. */
  way: [PositionSubStatus, ...PositionSubStatus[]]
  /** Days since it was added, and since it last moved. */
  days: [added: number, moved: number]
  known?: Partial<TrackedPosition>
  deadlineInDays?: number
}

const tracked: Tracked[] = [
  { job: 0, way: ['SAVED', 'PREPARING'], days: [3, 1], deadlineInDays: 2 },
  { job: 1, way: ['SAVED', 'PREPARING'], days: [2, 1], deadlineInDays: 6 },
  { job: 2, way: ['SAVED', 'PREPARING'], days: [2, 2], known: { note: '学长可以内推，先发简历' } },
  { job: 4, way: ['SAVED'], days: [2, 2], deadlineInDays: 19 },
  { job: 9, way: ['SAVED'], days: [3, 3] },
  { job: 3, way: ['SAVED', 'APPLIED'], days: [11, 9] },
  { job: 5, way: ['SAVED', 'APPLIED', 'RESUME_SCREENING'], days: [9, 4] },
  {
    job: 7,
    way: ['SAVED', 'APPLIED', 'TEST', 'FIRST_INTERVIEW'],
    days: [16, 1],
    known: { note: '面试官是基础架构组，准备讲讲构建提速的项目' },
  },
  { job: 11, way: ['PREPARING', 'APPLIED', 'TEST'], days: [12, 2] },
  { job: 6, way: ['SAVED', 'APPLIED', 'RESUME_REJECTED'], days: [21, 6] },
]

type Parts = Pick<ServerParts, 'state' | 'store' | 'clock'>

function addTracked({ state, store, clock }: Parts, uid: number, { job: place, ...row }: Tracked) {
  const job = state.jobs.get(FIRST_JOB + place)!
  const [added, moved] = row.days.map((days) => clock.now() - days * DAY) as [number, number]
  const subStatus = row.way.at(-1)!
  const { stage: status, closedReason = null } = findSubStatus(subStatus)
  const deadline = new Date(clock.now() + (row.deadlineInDays ?? 0) * DAY)
  deadline.setHours(23, 59, 0, 0)
  const { id: _, ...position } = makePosition({
    title: job.title,
    companyName: job.company,
    url: job.url,
    requirement: job.snippet ?? null,
    city: job.cities.join(' / '),
    salary: `${job.salaryMin! / 1000}k-${job.salaryMax! / 1000}k`,
    status,
    subStatus,
    closedReason,
    jobId: job.id,
    deadlineAt: row.deadlineInDays ? deadline : null,
    createdAt: new Date(added),
    updatedAt: new Date(moved),
    ...row.known,
  })
  const kept = store.positions.put({ ...position, uid })
  row.way.forEach((step, index) => {
    const { stage, label } = findSubStatus(step)
    const at = new Date(added + ((moved - added) * index) / Math.max(1, row.way.length - 1))
    store.positionTimeline.put({
      uid,
      positionId: kept.id,
      eventId: null,
      kind: index ? 'STATUS' : 'CREATED',
      title: index ? `更新为「${label}」` : '加入求职进度',
      detail: index ? `之前是「${findSubStatus(row.way[index - 1]!).label}」` : null,
      status: stage,
      subStatus: step,
      occurredAt: at,
      createdAt: at,
      source: step === 'APPLIED' ? 'system' : 'manual',
    })
  })
  return kept.id
}

/** A board in the middle of a season, for the sample account. */
export function addPositionSamples(parts: Parts, uid: number) {
  const { store, clock } = parts
  const ids = tracked.map((row) => addTracked(parts, uid, row))
  const plan = (place: number, inDays: number, hour: number, known: Partial<PositionEvent>) => {
    const startsAt = new Date(clock.now() + inDays * DAY)
    startsAt.setHours(hour, 0, 0, 0)
    const { id: _, ...event } = makePositionEvent({ positionId: ids[place], startsAt, ...known })
    store.positionEvents.put({ ...event, uid })
  }
  const meetingUrl = 'https://meet.example/8842'
  plan(7, 1, 14, { title: '技术一面', meetingUrl, durationMinutes: 60 })
  plan(8, 2, 19, { kind: 'TEST', title: '在线笔试', note: '提前 15 分钟进入考场' })
  plan(6, 3, 10, { kind: 'FOLLOW_UP', title: '询问简历筛选进度', durationMinutes: 15 })
}
