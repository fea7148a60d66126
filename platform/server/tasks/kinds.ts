import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { ApplicationTask } from '@/web/model/task'
import { TaskMessage } from '@/web/model/task-message'

/** What a task is waiting for, or on its way to. */
export const TaskStage = z.enum([
  'login',
  'smsCode',
  'emailCode',
  'wrongCode',
  'lateCode',
  'question',
  'confirmation',
  'submission',
])
export type TaskStage = z.infer<typeof TaskStage>

/** A code that lets the user into the task's site. */
const SentCode = z.object({
  code: z.string(),
  by: z.enum(['smsCode', 'emailCode']),
  sentAt: z.string(),
})
export type SentCode = z.infer<typeof SentCode>

const StoredTask = ApplicationTask.omit({ uid: true }).extend({
  stage: TaskStage.default('login'),
  /** Where the played agent is heading, and how many steps it has done. */
  heading: z
    .object({
      stage: TaskStage,
      steps: z.number(),
      /** What the user says to have done in the task's browser. */
      done: z.enum(['login', 'verification']).optional(),
    })
    .nullable()
    .default(null),
  sentCode: SentCode.nullable().default(null),
  /** Runs of the agent so far. */
  turn: z.number().default(1),
})

export const taskKinds = {
  tasks: kind(StoredTask, '任务不存在或已删除'),
  taskMessages: kind(TaskMessage, '消息不存在或已删除', 'taskId'),
}

export type StoredTask = Kept<typeof StoredTask>
/** As it may be put; the others have defaults. */
export type NewTask = Partial<z.input<typeof StoredTask>> & { uid: number }
