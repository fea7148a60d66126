import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { ApplicationTask, TaskStatus } from '@/web/model/applications/task'
import { TaskMessage } from '@/web/model/applications/task-message'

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

/** What a turn of the agent begins with. */
const TurnInput = z.object({
  text: z.string(),
  /** The user's own words. */
  isUsers: z.boolean().default(false),
  /** The card on which the user has approved that the application is sent. */
  approved: z.string().nullable().default(null),
  /** Materials that came with it. */
  newFiles: z.array(z.number()).default([]),
})
export type TurnInput = z.infer<typeof TurnInput>

const StoredTask = ApplicationTask.omit({ uid: true }).extend({
  status: TaskStatus,
  stage: TaskStage.default('login'),
  /** Where the played agent is heading, and how many steps it has done. */
  heading: z.object({ stage: TaskStage, steps: z.number() }).nullable().default(null),
  sentCode: SentCode.nullable().default(null),
  /** Runs of the agent so far. */
  turn: z.number().default(1),
  /** Of the turn under way, or the one that waits for a browser. */
  turnInput: TurnInput.nullable().default(null),
  /**
   * The agent's press on the last button: what followed is unclear once somebody had to stop there. While
   * it is only "pressing", nothing has left the page.
   */
  sending: z.enum(['pressing', 'sent', 'unclear']).nullable().default(null),
  /** The user has sent something from the task's pages since the agent last asked for approval. */
  hasUserSent: z.boolean().default(false),
  /** The turn after which the user last did something in the task's browser. */
  userActedAfter: z.number().nullable().default(null),
})

export const taskKinds = {
  tasks: kind(StoredTask, '任务不存在或已删除'),
  taskMessages: kind(TaskMessage, '消息不存在或已删除', 'taskId'),
}

export type StoredTask = Kept<typeof StoredTask>
/** As it may be put; the others have defaults. */
export type NewTask = Partial<z.input<typeof StoredTask>> & { uid: number }
