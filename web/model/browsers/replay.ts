import { z } from 'zod'
import { TaskMessage } from '@/web/model/applications/task-message'
import { UuidText } from '@/web/model/field-types'
import { RecordedEvent, TaskRecording } from './recording'

export const TaskReplay = z.object({
  taskId: z.string(),
  messages: z.array(TaskMessage),
  recording: TaskRecording.nullable(),
})
export type TaskReplay = z.infer<typeof TaskReplay>

/** Something the user did on the task screens, or a dialog shown there. */
export const TaskUserAction = z.object({
  id: z.string(),
  /** Epoch milliseconds. */
  timestamp: z.number(),
  label: z.string(),
})
export type TaskUserAction = z.infer<typeof TaskUserAction>

export const AdminTaskReplay = TaskReplay.extend({
  /** The link the task started from. */
  originalUrl: z.string().nullable(),
  userActions: z.array(TaskUserAction),
})
export type AdminTaskReplay = z.infer<typeof AdminTaskReplay>

/**
 * Pages are read from cursor 0 until the cursor reaches `total` or `nextCursor` is not above the
 * cursor asked for.
 */
export const ReplayEventsPage = z.object({
  cursor: z.number().int(),
  nextCursor: z.number().int(),
  total: z.number().int(),
  events: z.array(RecordedEvent),
  pixels: z.array(RecordedEvent),
  startedAt: z.string().nullable(),
  endedAt: z.string().nullable(),
  status: z.string(),
})
export type ReplayEventsPage = z.infer<typeof ReplayEventsPage>

/** The job that renders a recording into a video. */
export const ReplayVideoExport = z.object({
  id: UuidText,
  status: z.enum(['queued', 'running', 'completed', 'failed']),
  /** Percent done. */
  progress: z.number(),
  chunks: z.number(),
  error: z.string().nullable(),
})
export type ReplayVideoExport = z.infer<typeof ReplayVideoExport>
