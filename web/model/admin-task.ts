import { z } from 'zod'
import { CountInt, DateTime } from './field-types'
import { joinedRules } from './record-rules'
import { ApplicationTask } from './task'
import { TaskCost } from './task-cost'
import { TaskMessage } from './task-message'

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
