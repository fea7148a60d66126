import { defineStore } from 'pinia'
import { watch } from 'vue'
import { useUserStore } from '@/web/core/session/user-store'
import type { EmailCompose, EmailDraft } from '@/web/model/email-application'
import { composeOf } from './composer-rules'

const copyOf = (form: EmailCompose): EmailCompose => ({
  ...form,
  attachments: form.attachments.map((one) => ({ ...one })),
})

/** What was typed into e-mails that were left before they were sent: it lasts as long as the page. */
export const useUnsentEdits = defineStore('unsent-edits', () => {
  const user = useUserStore()
  const typed = new Map<string, EmailCompose>()
  watch(
    () => user.account,
    () => typed.clear(),
    { flush: 'sync' },
  )

  return {
    keep(draft: EmailDraft, form: EmailCompose): void {
      const isSame = JSON.stringify(form) === JSON.stringify(composeOf(draft))
      if (isSame) typed.delete(draft.id)
      else typed.set(draft.id, copyOf(form))
    },
    /** Nothing once the e-mail was changed elsewhere. */
    find({ id, revision }: EmailDraft): EmailCompose | undefined {
      const form = typed.get(id)
      return form?.revision === revision ? copyOf(form) : undefined
    },
    drop: ({ id }: EmailDraft): void => void typed.delete(id),
  }
})
