import type { ServerParts } from '@/platform/server/parts'
import { addPositionSamples } from '@/platform/server/positions/samples'
import { addProfile } from '@/platform/server/profiles/rules'
import { addProfileSamples, makeProfileRecord } from '@/platform/server/profiles/samples'
import type { TaskStage } from '@/platform/server/tasks'
import type { ApplicationTaskInput } from '@/web/model/task'
import { addSampleAccounts } from './accounts'
import { sampleJobs } from './jobs'
import { makeMessage } from './tasks'

const MINUTE = 60_000

type Parts = Omit<ServerParts, 'log'>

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

function addTasks({ store, clock, tasks, life }: Parts, uid: number, profileId: number) {
  const at = (minutesAgo: number) => new Date(clock.now() - minutesAgo * MINUTE).toISOString()
  const positions = store.positions.of(uid)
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
  const profileId = addProfileSamples(parts, busy.uid)
  addPositionSamples(parts, busy.uid)
  addTasks(parts, busy.uid, profileId)
  addProfile(parts.store, quiet.uid, parts.clock.now(), {
    name: '产品经理 - 校招',
    record: makeProfileRecord(),
  })
}
