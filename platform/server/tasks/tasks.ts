import type { ServerParts } from '@/platform/server/parts'
import type { TaskStatus } from '@/web/model/applications/task'
import type {
  MessageDelta,
  MessageRole,
  TaskMessageContent,
  TaskMessageInput,
} from '@/web/model/applications/task-message'
import { taskPushes } from '@/web/model/calls/tasks'
import type { NewTask, StoredTask } from './kinds'

const ENDED: TaskStatus[] = ['SUCCEEDED', 'CLOSED']
export const hasEnded = ({ status }: StoredTask) => ENDED.includes(status)

interface NewMessage extends Pick<TaskMessageInput, 'id' | 'role' | 'createdAt'> {
  content: TaskMessageContent
}

/** The users' application tasks; every change goes out on the event stream. */
export function createTasks({
  store,
  clock,
  events,
}: Pick<ServerParts, 'store' | 'clock' | 'events'>) {
  const { tasks, taskMessages } = store
  const now = () => new Date(clock.now())
  const listeners = new Set<(task: StoredTask) => void>()

  function update(task: StoredTask, changes: Partial<StoredTask>): StoredTask {
    const changed = tasks.change(task, { updatedAt: now(), ...changes })
    events.push(task.uid, taskPushes.update, changed, task.id)
    for (const listener of listeners) store.afterwards(() => listener(changed))
    return changed
  }

  /** Adds a message, or replaces the one with the same id. */
  function put({ uid, id: taskId }: StoredTask, message: Omit<TaskMessageInput, 'taskId'>) {
    events.push(uid, taskPushes.message, taskMessages.put({ uid, ...message, taskId }), taskId)
  }

  function say(
    task: StoredTask,
    role: MessageRole,
    content: TaskMessageContent,
    id = `${task.id}:${crypto.randomUUID()}`,
  ): StoredTask {
    return keep(task, { id, role, content, createdAt: now() })
  }

  /** Adds a message as the next one of the task's turn; one that is known takes its place again. */
  function keep(task: StoredTask, { id, role, content, createdAt }: NewMessage): StoredTask {
    const { turn } = task
    const [known, last] = [taskMessages.find(id), taskMessages.lastUnder(task.id)].map((message) =>
      message?.turn === turn ? message.seq : undefined,
    )
    const seq = known ?? (last ?? 0) + 1
    put(task, { id, turn, seq, role, type: content.type, content, createdAt })
    if (content.type !== 'text') return task
    return update(task, { lastMessageAt: now(), lastMessagePreview: content.text.slice(0, 80) })
  }

  function tellDelta(
    { uid, id: taskId, turn }: StoredTask,
    delta: Pick<MessageDelta, 'attemptId' | 'text' | 'reasoning'> & { done?: boolean | undefined },
  ): void {
    const { attemptId, text, reasoning, done = false } = delta
    const piece = { attemptId, text, reasoning, done, taskId, turn, step: 1, createdAt: now() }
    events.push(uid, taskPushes.messageDelta, piece, taskId)
  }

  return {
    update,
    /** For what goes on beside a task, such as its browser. */
    onUpdate: (listener: (task: StoredTask) => void) => void listeners.add(listener),
    put,
    say,
    keep,
    /** What its user has done, for the conversation and whoever plays the task again. */
    noteAct: (task: StoredTask, status: TaskStatus, reason: string) =>
      void say(task, 'system', { type: 'status', status, reason }),
    tellDelta,
    add({ uid, ...known }: NewTask): StoredTask {
      const times = { createdAt: now(), updatedAt: now() }
      const task = tasks.put({
        id: crypto.randomUUID(),
        uid,
        status: 'QUEUED',
        pendingSubmission: null,
        attention: null,
        ...times,
        ...known,
      })
      events.push(uid, taskPushes.update, task, task.id)
      return task
    },
    /** With everything that was kept of it. */
    remove(task: StoredTask) {
      const { id } = task
      const recorded = [...store.recordedChunks.under(id), ...store.recordedVideos.under(id)]
      for (const { file } of [...recorded, ...store.reviewAssets.under(id)]) {
        if (file) store.files.drop(file)
      }
      store.recordedChunks.under(id).forEach(store.recordedChunks.drop)
      store.recordedVideos.under(id).forEach(store.recordedVideos.drop)
      store.reviewAssets.under(id).forEach(store.reviewAssets.drop)
      store.shareLinks.under(id).forEach(store.shareLinks.drop)
      store.reviews.drop({ id })
      store.approvals.under(id).forEach(store.approvals.drop)
      store.keptForms.drop({ id })
      taskMessages.under(id).forEach(taskMessages.drop)
      tasks.drop(task)
    },
    /** A piece of text as it is being written. */
    stream: (task: StoredTask, attemptId: string, text: string, done: boolean) =>
      tellDelta(task, { attemptId, text, reasoning: '', done }),
  }
}

export type Tasks = ReturnType<typeof createTasks>
