import type { ServerParts } from '@/platform/server/parts'
import { browsersAtWorkHere } from '@/platform/server/task-browsers/next-needed'
import { saidForUser } from '@/web/model/agents/model-texts'
import type { StoredTask, TurnInput } from './kinds'
import { hasEnded } from './tasks'
import { createToldStory } from './told-story'

const SECOND = 1000

/** What the user has said or done, as the agent is to hear it. */
export type Said = Partial<TurnInput> & { text: string }

/** How tasks come out of the queue, go on and end, be it with an agent at work or as a story. */
export function createTaskLife(
  parts: Pick<ServerParts, 'store' | 'clock' | 'later' | 'tasks' | 'log' | 'agent'>,
) {
  const { store, later, tasks, agent } = parts
  const story = createToldStory(parts)

  const mostAtWork = browsersAtWorkHere()
  const hasRoom = (uid: number) =>
    store.tasks.of(uid).filter(({ status }) => status === 'RUNNING').length < mostAtWork

  function begin(task: StoredTask): void {
    if (agent.worksOn(task)) agent.begin(task, task.turnInput ?? { text: saidForUser.begin })
    else story.begin(task)
  }

  /** Each one looks by itself for a free browser: who came first goes first all the same. */
  const isNext = ({ id, uid }: StoredTask) => {
    const looks = (task: StoredTask) =>
      task.status === 'QUEUED' &&
      (task.id === id || store.plans.under(task.id).length > 0) &&
      !agent.hasToWait(task)
    return store.tasks.of(uid).find(looks)?.id === id
  }

  /** From the queue into a browser, as soon as one is free. */
  const planStart = later.deed('task.start', (id) => {
    const task = store.tasks.find(id)
    if (task?.status !== 'QUEUED') return
    if (hasRoom(task.uid) && isNext(task)) begin(task)
    else {
      if (task.queueReason !== 'earlier') tasks.update(task, { queueReason: 'earlier' })
      enqueue(task)
    }
  })
  const enqueue = (task: StoredTask) => planStart(2 * SECOND, task)
  agent.whenWaiting(enqueue)

  const planNextStage = later.deed('task.proceed', (id) => {
    const task = store.tasks.find(id)
    if (!task || hasEnded(task)) return
    if (agent.worksOn(task)) agent.begin(task, { text: '请检查网页，继续填写。' })
    else story.proceed(task)
  })

  return {
    enqueue,
    /** The user has answered or done their part. */
    goOn(task: StoredTask, said: Said): StoredTask {
      if (!agent.worksOn(task)) return story.goOn(task)
      return task.status === 'QUEUED' ? task : agent.begin(task, { isUsers: true, ...said })
    },
    /** `said`: what else the user has told with it. */
    enterCode: (task: StoredTask, code: string, said = '') =>
      agent.worksOn(task) ? agent.typeCode(task, code, said) : story.enterCode(task, code),
    /** For a task that is found at work. */
    keepBusy: (task: StoredTask, ms: number) => planNextStage(ms, task),
    submit(task: StoredTask, approved: string): StoredTask {
      if (!agent.worksOn(task)) return story.submit(task)
      // Without its page the form has to be filled in anew, which takes as long as any other.
      const mayBegin = task.viewUrl || hasRoom(task.uid)
      return mayBegin ? agent.begin(task, { text: '', approved }) : agent.sendLater(task, approved)
    },
    stop(task: StoredTask) {
      if (task.status !== 'RUNNING') return
      later.callOff(task)
      agent.stop(task)
      tasks.update(task, { status: 'IDLE', attention: null })
    },
    /** `because` tells why it ended when the user didn't close it. */
    close(task: StoredTask, because?: string): StoredTask {
      later.callOff(task)
      if (hasEnded(task)) return task
      return tasks.update(task, {
        status: 'CLOSED',
        ...(because ? { closedReason: null, error: because } : { closedReason: 'user' }),
        queueReason: null,
        attention: null,
        submissionConfirmation: null,
      })
    },
  }
}

export type TaskLife = ReturnType<typeof createTaskLife>
