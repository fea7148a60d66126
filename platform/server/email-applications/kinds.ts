import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { EmailDraft } from '@/web/model/applications/email-application'
import { EmailMailbox } from '@/web/model/applications/email-mailbox'

/** A verified mailbox and the profiles that send from it. */
const StoredMailbox = EmailMailbox.extend({
  profileIds: z.array(z.number()),
  /** Its authorisation code, sealed. */
  sealedCode: z.string().default(''),
})
export type StoredMailbox = Kept<typeof StoredMailbox>

const StoredDraft = EmailDraft.extend({
  /** Of the job hall. */
  jobId: z.number().nullish(),
  /** On the board, where sending it has moved the position. */
  positionId: z.number().nullish(),
})
export type StoredDraft = Kept<typeof StoredDraft>

export const emailApplicationKinds = {
  mailboxes: kind(StoredMailbox, '发件邮箱不存在或已解除绑定'),
  emailDrafts: kind(StoredDraft, '邮件不存在或已删除', 'profileId'),
}
