import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { FormPage } from '@/web/model/agents/cloud-commands'
import { SubmissionConfirmation } from '@/web/model/applications/task'
import { FormJob, noJob } from './form-job'

/**
 * What a task's user was asked to agree to, under the id of its card: one operation at one employer's
 * form with one content, to be done once.
 */
const Approval = SubmissionConfirmation.pick({ id: true, summary: true }).extend({
  taskId: z.string(),
  operation: SubmissionConfirmation.shape.operation.unwrap(),
  /** Origin of the page that the form is on. */
  site: z.string(),
  job: FormJob.default(noJob),
  /** All that stood in it, files by their content. */
  form: z.array(FormPage),
  /** One that was declined, replaced or taken back is over. */
  state: z.enum(['asked', 'approved', 'used', 'over']).default('asked'),
})

/** What an agent knows of a task's form, under the task's id: it outlives the agent's program. */
const KeptForm = z.object({ id: z.string(), form: z.unknown() })

export const approvalKinds = {
  keptForms: kind(KeptForm, '申请表不存在'),
  approvals: kind(Approval, '确认内容已更新，请重新核对', 'taskId'),
}

export type Approval = Kept<typeof Approval>
