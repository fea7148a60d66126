import type { ServerParts } from '@/platform/server/parts'
import { addRecordedApplication } from '@/platform/server/recordings/samples'
import { createSiteMemories } from '@/platform/server/task-browsers/site-memories'
import type { NewTask } from './kinds'
import { cardOfLostForm } from './lost-form'
import { describeToldForm } from './told-form'

const MINUTE = 60_000

interface SampleTask {
  /** Place among the tracked positions. */
  place: number
  minutesAgo: number
  said: string[]
  /** Has the conversation and the recording of a real application. */
  isRecorded?: true
  /** The sample recruiting site knows its applicant already. */
  isLoggedIn?: true
  known: Partial<NewTask>
}

const sampleTasks = (at: (minutesAgo: number) => string, form: string): SampleTask[] => [
  {
    place: 0,
    minutesAgo: 4,
    said: ['已登录，开始填写基本信息和教育经历。'],
    isLoggedIn: true,
    known: { status: 'RUNNING' },
  },
  {
    place: 1,
    minutesAgo: 26,
    said: ['申请表已填好，请核对后确认投递。'],
    isLoggedIn: true,
    known: {
      stage: 'confirmation',
      status: 'IDLE',
      submissionConfirmation: {
        id: crypto.randomUUID(),
        summary: form,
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
        action: '登录招聘网站',
        createdAt: at(95),
      },
    },
  },
  {
    place: 5,
    minutesAgo: 9 * 1440,
    said: ['投递成功，官网显示已收到申请。'],
    isRecorded: true,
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

/** Applications at every point of their way, for the first positions of the sample account. */
export function addTaskSamples(
  parts: Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'life' | 'agent' | 'recordings'>,
  uid: number,
  profileId: number,
) {
  const { store, clock, tasks, life, agent } = parts
  const at = (minutesAgo: number) => new Date(clock.now() - minutesAgo * MINUTE).toISOString()
  const form = describeToldForm(store.profiles.find(profileId)?.record)
  const positions = store.positions.of(uid)
  for (const { place, minutesAgo, said, isRecorded, isLoggedIn, known } of sampleTasks(at, form)) {
    const { id: positionId, url, companyName: company, title: jobPosition } = positions[place]!
    const lastMessageAt = at(minutesAgo)
    const task = tasks.add({
      uid,
      profileId,
      positionId,
      url,
      company,
      jobPosition,
      browserProvider: 'huoshan',
      browserId: `sample-${place}`,
      createdAt: at(minutesAgo + 6),
      updatedAt: lastMessageAt,
      lastMessageAt,
      lastMessagePreview: said.at(-1),
      ...known,
    })
    if (isLoggedIn) {
      const value = store.accounts.find(uid)?.phone ?? ''
      const cookies = [{ name: 'applicant', value, url }]
      createSiteMemories(store).put(task, { cookies, storages: [] })
    }
    if (isRecorded) {
      addRecordedApplication(parts, task, Date.parse(lastMessageAt))
      continue
    }
    const texts = ['我先打开招聘官网，看看申请流程。', ...said]
    texts.forEach((text, index) =>
      tasks.put(task, {
        id: `${task.id}:${index}`,
        turn: 1,
        seq: index + 1,
        role: 'assistant',
        type: 'text',
        content: { type: 'text', text },
        createdAt: lastMessageAt,
      }),
    )
    // An agent finds no page in which this has been filled in.
    if (agent.worksOn(task)) tasks.update(task, cardOfLostForm(parts, task))
    if (task.status === 'RUNNING') life.keepBusy(task, 3 * MINUTE)
  }
}
