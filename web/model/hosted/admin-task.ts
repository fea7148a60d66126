import { z } from 'zod'
import { ApplicationTask } from '@/web/model/applications/task'
import { TaskCost } from '@/web/model/applications/task-cost'
import { TaskMessage } from '@/web/model/applications/task-message'
import { CountInt, DateTime } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'

/** Estimate of how much of an application the form-filling plug-in has filled by itself. */
export const AutofillAssessment = z
  .object({
    filled: CountInt,
    /** Without valid values that were already there and fields that don't apply. */
    total: CountInt,
    percentage: z.number().min(0).max(100).nullable(),
    evaluatedAt: DateTime,
  })
  .superRefine(
    joinedRules(({ filled, total }, fail) => {
      if (filled > total) fail('filled', '已填数量不能超过应填数量')
    }),
  )
export type AutofillAssessment = z.infer<typeof AutofillAssessment>

export const AutofillStatus = z.object({
  status: z.enum([
    'not_used',
    'inspecting',
    'unsupported',
    'ready',
    'running',
    'completed',
    'failed',
    'cancelled',
    'unknown',
  ]),
  reason: z.string().nullable(),
  template: z.string().nullable(),
  updatedAt: DateTime.nullable(),
  assessment: AutofillAssessment.nullable(),
  /** A fill run has ended since the last estimate. */
  assessmentPending: z.boolean(),
})
export type AutofillStatus = z.infer<typeof AutofillStatus>

/** A task as the administrators see it. */
export const AdminTaskView = ApplicationTask.extend({
  autofill: AutofillStatus,
  user: z.object({ uid: z.number(), nickName: z.string().nullish() }).nullish(),
  position: z
    .object({ id: z.number(), company: z.string().nullish(), title: z.string().nullish() })
    .nullish(),
  lastAssistantMessage: TaskMessage.nullable(),
  lastUserMessage: TaskMessage.nullable(),
  lastAssistantMessageElapsedMs: CountInt.nullable(),
  lastUserMessageElapsedMs: CountInt.nullable(),
  cost: TaskCost,
})
export type AdminTaskView = z.infer<typeof AdminTaskView>
