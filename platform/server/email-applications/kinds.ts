import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { EmailDraft } from '@/web/model/email-application'
import { EmailMailbox } from '@/web/model/email-mailbox'

/** A verified mailbox and the profiles that send from it. */
const StoredMailbox = EmailMailbox.extend({
  profileIds: z.array(z.number()),
  /** Its authorisation code, sealed. */
  sealedCode: z.string().default(''),
})
export type StoredMailbox = Kept<typeof StoredMailbox>

export type StoredDraft = Kept<typeof EmailDraft>

export const emailApplicationKinds = {
  mailboxes: kind(StoredMailbox, '发件邮箱不存在或已解除绑定'),
  emailDrafts: kind(EmailDraft, '邮件不存在或已删除', 'profileId'),
}
