import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { CoachBrowserState, CoachSession } from '@/web/model/agents/coach'
import { TaskMessage } from '@/web/model/applications/task-message'
import { DateTime } from '@/web/model/field-types'

const StoredCoachSession = CoachSession.extend({
  lastActivityAt: DateTime,
  /** Turns of the assistant so far. */
  turn: z.number().default(0),
  /** Its name is what the user has called it, not what was said first. */
  isRenamed: z.boolean().default(false),
  /** Of the assistant's browser there; null while it has had none. */
  browser: CoachBrowserState.nullable().default(null),
})
export type StoredCoachSession = Kept<typeof StoredCoachSession>

export const coachKinds = {
  coachSessions: kind(StoredCoachSession, '对话不存在或已删除'),
  coachMessages: kind(TaskMessage, '消息不存在或已删除', 'taskId'),
}
