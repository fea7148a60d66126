import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { EmailDraft } from '@/web/model/email-application'
import { EmailMailbox } from '@/web/model/email-mailbox'

/**
 * A verified mailbox and the profiles that send from it. Its authorisation code is not kept: the
 * simulated mail servers ask for it only once.
 */
const StoredMailbox = EmailMailbox.extend({ profileIds: z.array(z.number()) })

export const emailApplicationKinds = {
  mailboxes: kind(StoredMailbox, '发件邮箱不存在或已解除绑定'),
  emailDrafts: kind(EmailDraft, '邮件不存在或已删除', 'profileId'),
}
