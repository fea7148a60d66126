import { ApplicationTask, type ApplicationTaskInput } from '@/web/model/task'
import {
  TaskMessage,
  type TaskMessageContent,
  type TaskMessageInput,
} from '@/web/model/task-message'

export function makeTask(known: Partial<ApplicationTaskInput> = {}): ApplicationTask {
  const at = known.createdAt ?? new Date()
  return ApplicationTask.parse({
    id: crypto.randomUUID(),
    uid: 60001,
    profileId: 1,
    url: 'https://campus.qinghe-tech.example/jobs/frontend-2027',
    company: '青禾科技',
    jobPosition: '前端开发工程师（2027 届校招）',
    status: 'RUNNING',
    pendingSubmission: null,
    attention: null,
    browserProvider: 'huoshan',
    createdAt: at,
    updatedAt: at,
    ...known,
  })
}

/** A message of the assistant, unless told otherwise; a text stands for a text content. */
export function makeMessage(
  content: string | TaskMessageContent,
  known: Partial<TaskMessageInput> = {},
): TaskMessage {
  const full = typeof content === 'string' ? { type: 'text' as const, text: content } : content
  return TaskMessage.parse({
    id: crypto.randomUUID(),
    taskId: 'task',
    turn: 1,
    seq: 1,
    role: 'assistant',
    type: full.type,
    content: full,
    createdAt: new Date(),
    ...known,
  })
}
