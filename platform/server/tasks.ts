import { ApplicationTask, type TaskStatus } from '@/web/model/task'
import {
  MessageDelta,
  TaskMessage,
  taskEventNames,
  type MessageRole,
  type TaskMessageContent,
} from '@/web/model/task-message'
import type { Clock } from './clock'
import { Refusal } from './http/envelope'
import type { EventStream } from './http/event-stream'
import { makeMessage, makeTask } from './samples/tasks'

/** What a task is waiting for, or on its way to. */
export type TaskStage = 'login' | 'question' | 'confirmation' | 'submission'

export interface TaskEntry {
  task: ApplicationTask
  messages: TaskMessage[]
  turn: number
  stage: TaskStage
  /** Takes back what the task's script has planned. */
  pause: () => void
}

const ENDED: TaskStatus[] = ['SUCCEEDED', 'CLOSED']
export const hasEnded = ({ task }: TaskEntry) => ENDED.includes(task.status)

/** The users' application tasks; every change goes out on the event stream. */
export function createTasks(clock: Clock, events: EventStream) {
  const entries = new Map<string, TaskEntry>()
  const now = () => new Date(clock.now())
  const publish = ({ task }: TaskEntry, event: string, payload: unknown) =>
    events.publish(task.uid, `apply:${task.id}`, event, payload)

  function update(entry: TaskEntry, changes: Partial<ApplicationTask>) {
    entry.task = ApplicationTask.parse({ ...entry.task, ...changes, updatedAt: now() })
    publish(entry, taskEventNames.update, entry.task)
  }

  /** Adds a message, or replaces the one with the same id. */
  function put(entry: TaskEntry, message: TaskMessage) {
    const place = entry.messages.findIndex(({ id }) => id === message.id)
    if (place < 0) entry.messages.push(message)
    else entry.messages[place] = message
    publish(entry, taskEventNames.message, message)
  }

  function say(
    entry: TaskEntry,
    role: MessageRole,
    content: TaskMessageContent,
    id = `${entry.task.id}:${crypto.randomUUID()}`,
  ): TaskMessage {
    const { turn, task } = entry
    const seq = entry.messages.filter((message) => message.turn === turn).length + 1
    const message = makeMessage(content, { id, taskId: task.id, turn, seq, role, createdAt: now() })
    put(entry, message)
    if (content.type === 'text') {
      update(entry, { lastMessageAt: now(), lastMessagePreview: content.text.slice(0, 80) })
    }
    return message
  }

  return {
    entries,
    update,
    put,
    say,
    add(known: Parameters<typeof makeTask>[0], stage: TaskStage = 'login'): TaskEntry {
      const task = makeTask({ createdAt: now(), ...known })
      const entry: TaskEntry = { task, messages: [], turn: 1, stage, pause: () => {} }
      entries.set(task.id, entry)
      return entry
    },
    /** The user's task; another user's is as good as none. */
    get(id: string, uid: number): TaskEntry {
      const entry = entries.get(id)
      if (entry?.task.uid !== uid) throw new Refusal(404, '任务不存在或已删除')
      return entry
    },
    forget(uid: number) {
      for (const [id, entry] of entries) {
        if (entry.task.uid !== uid) continue
        entry.pause()
        entries.delete(id)
      }
    },
    of: (uid: number) => [...entries.values()].filter(({ task }) => task.uid === uid),
    /** A piece of text as it is being written. */
    stream(entry: TaskEntry, attemptId: string, text: string, isLast: boolean) {
      const delta = MessageDelta.parse({
        taskId: entry.task.id,
        attemptId,
        turn: entry.turn,
        step: 1,
        text,
        reasoning: '',
        done: isLast,
        createdAt: now(),
      })
      publish(entry, taskEventNames.messageDelta, delta)
    },
  }
}

export type Tasks = ReturnType<typeof createTasks>
