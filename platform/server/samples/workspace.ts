import type { ServerParts } from '@/platform/server/parts'
import { addProfile } from '@/platform/server/profiles'
import type { TaskStage } from '@/platform/server/tasks'
import type { PositionSubStatus } from '@/web/model/position-stage'
import { findSubStatus } from '@/web/model/position-stage'
import type { ApplicationTaskInput } from '@/web/model/task'
import { addSampleAccounts } from './accounts'
import { sampleJobs } from './jobs'
import { makePdf } from './pdf'
import { makePosition, makePositionEvent } from './positions'
import { makeProfileRecord } from './profiles'
import { makeMessage } from './tasks'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

type Parts = Omit<ServerParts, 'log'>

function addProfiles({ state, clock, materials }: Parts, uid: number): number {
  const { id } = addProfile(state, clock, uid, {
    name: '前端开发 - 校招',
    record: makeProfileRecord(),
    preferences: {
      positions: ['前端开发'],
      cities: ['杭州', '上海'],
      recruitTypes: ['campus'],
      salaryMinK: 15,
      salaryMaxK: null,
      companyTags: [],
      note: '',
    },
  })
  const file = makePdf([
    '林一舟 · 前端开发',
    '江州大学 软件工程 2027 届',
    '拾光传媒 前端开发实习生',
  ])
  const resume = { name: '林一舟-前端开发.pdf', type: 'resume' as const, profileIds: [id], file }
  materials.add(uid, resume).material.parseStatus = 'PARSED'
  const transcript = makePdf(['江州大学 成绩单', '平均绩点 3.7 / 4.0'])
  materials.add(uid, { name: '本科成绩单.pdf', type: 'other', profileIds: [id], file: transcript })
  addProfile(state, clock, uid, { name: '产品经理 - 实习' })
  return id
}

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

function addPositions({ state, clock }: Parts, uid: number) {
  const jobs = [...state.jobs.values()]
  const ids = tracked.map(([jobIndex, subStatus, daysAgo]) => {
    const job = jobs[jobIndex]!
    const { stage, closedReason } = findSubStatus(subStatus)
    const id = state.nextId()
    const at = new Date(clock.now() - daysAgo * DAY)
    const position = makePosition({
      id,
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
    state.positions.set(id, { ...position, uid })
    return id
  })
  const plan = (place: number, inHours: number, known: Parameters<typeof makePositionEvent>[0]) => {
    const id = state.nextId()
    const startsAt = new Date(clock.now() + inHours * HOUR)
    startsAt.setMinutes(0, 0, 0)
    const event = makePositionEvent({ id, positionId: ids[place], startsAt, ...known })
    state.positionEvents.set(id, { ...event, uid })
  }
  plan(7, 26, { title: '技术一面', meetingUrl: 'https://meet.example/8842', durationMinutes: 60 })
  plan(8, 52, { kind: 'TEST', title: '在线笔试', note: '提前 15 分钟进入考场' })
  plan(6, 74, { kind: 'FOLLOW_UP', title: '询问简历筛选进度', durationMinutes: 15 })
}

interface SampleTask {
  /** Place among the tracked positions. */
  place: number
  minutesAgo: number
  stage?: TaskStage
  said: string[]
  known: Partial<ApplicationTaskInput>
}

const sampleTasks = (at: (minutesAgo: number) => string): SampleTask[] => [
  {
    place: 0,
    minutesAgo: 4,
    said: ['已登录，开始填写基本信息和教育经历。'],
    known: { status: 'RUNNING' },
  },
  {
    place: 1,
    minutesAgo: 26,
    stage: 'confirmation',
    said: ['申请表已填好，请核对后确认投递。'],
    known: {
      status: 'IDLE',
      submissionConfirmation: {
        id: crypto.randomUUID(),
        summary: '共 42 项已填写并核对，附件 1 份',
        operation: 'submit',
        consequences: '提交后不能再修改申请表',
        status: 'pending',
      },
    },
  },
  {
    place: 2,
    minutesAgo: 95,
    said: ['官网需要你本人登录。登录后告诉我，我接着填写。'],
    known: {
      status: 'IDLE',
      attention: {
        id: crypto.randomUUID(),
        kind: 'action',
        action: '登录招聘官网',
        createdAt: at(95),
      },
    },
  },
  {
    place: 5,
    minutesAgo: 4 * 1440,
    said: ['投递成功，官网已显示申请编号。'],
    known: { status: 'SUCCEEDED', submissionNote: '官网显示「申请已提交」' },
  },
  {
    place: 6,
    minutesAgo: 6 * 1440,
    said: ['投递成功，可在官网「我的申请」查看进度。'],
    known: { status: 'SUCCEEDED', submissionNote: '官网显示「简历筛选中」' },
  },
  {
    place: 9,
    minutesAgo: 15 * 1440,
    said: ['这个岗位已停止招聘。'],
    known: { status: 'CLOSED', closedReason: 'user' },
  },
]

function addTasks({ state, clock, tasks, life }: Parts, uid: number, profileId: number) {
  const at = (minutesAgo: number) => new Date(clock.now() - minutesAgo * MINUTE).toISOString()
  const positions = [...state.positions.values()].filter((position) => position.uid === uid)
  for (const { place, minutesAgo, stage, said, known } of sampleTasks(at)) {
    const position = positions[place]!
    const lastMessageAt = at(minutesAgo)
    const entry = tasks.add(
      {
        uid,
        profileId,
        positionId: position.id,
        url: position.url,
        company: position.companyName,
        jobPosition: position.title,
        createdAt: at(minutesAgo + 6),
        updatedAt: lastMessageAt,
        lastMessageAt,
        lastMessagePreview: said.at(-1),
        ...known,
      },
      stage,
    )
    const opening = '我先打开招聘官网，看看申请流程。'
    entry.messages = [opening, ...said].map((text, index) =>
      makeMessage(text, { taskId: entry.task.id, seq: index + 1, createdAt: lastMessageAt }),
    )
    if (entry.task.status === 'RUNNING') life.keepBusy(entry, 3 * MINUTE)
  }
}

/** What a person finds who signs in with the sample account. */
export function addSamples(parts: Parts, recruitingSite?: string) {
  for (const job of sampleJobs(parts.clock.now(), recruitingSite)) parts.state.jobs.set(job.id, job)
  const { busy, quiet } = addSampleAccounts(parts.state, parts.clock)
  const profileId = addProfiles(parts, busy.uid)
  addPositions(parts, busy.uid)
  addTasks(parts, busy.uid, profileId)
  addProfile(parts.state, parts.clock, quiet.uid, {
    name: '产品经理 - 校招',
    record: makeProfileRecord(),
  })
}
