import { describeRemark } from '@/web/model/applications/filled-form'
import type { SubmissionConfirmation } from '@/web/model/applications/task'

export const WHERE_TO_LOOK =
  '请看官网的投递记录，或者收到的短信和邮件。企业已经收到时，重新投递会变成两份。'

/** Whoever is told to send it by hand would send it twice. */
export const askIfReceived = (remark?: string): SubmissionConfirmation => ({
  id: crypto.randomUUID(),
  summary: [WHERE_TO_LOOK, remark && describeRemark(remark)].filter(Boolean).join('\n'),
  operation: 'received',
  status: 'pending',
})
