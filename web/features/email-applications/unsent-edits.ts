import { useDrafts } from '@/web/core/drafts'
import type { EmailCompose, EmailDraft } from '@/web/model/applications/email-application'
import { composeOf } from './composer-rules'

const nameOf = ({ id }: EmailDraft) => `email:${id}`

/** What was typed into e-mails and is not sent yet. */
export function useUnsentEdits() {
  const drafts = useDrafts()
  return {
    keep: (draft: EmailDraft, form: EmailCompose): void =>
      drafts.keep(nameOf(draft), composeOf(draft), form),
    /** On top of what another window has made of the e-mail meanwhile. */
    find: (draft: EmailDraft): EmailCompose | null => drafts.find(nameOf(draft), composeOf(draft)),
    drop: (draft: EmailDraft): void => drafts.drop(nameOf(draft)),
  }
}
