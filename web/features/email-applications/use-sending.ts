import { watch } from 'vue'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useUserStore } from '@/web/core/session/user-store'
import { usePoller } from '@/web/core/use-poller'
import { type EmailDraft, isLockedDraft } from '@/web/model/applications/email-application'
import type { Desk } from './composer-desk'
import { composeOf, trimTrailingEmailLines } from './composer-rules'
import { emailApplicationApi } from './email-application-api'
import { useEmailTodosStore } from './email-todos-store'
import { useUnsentEdits } from './unsent-edits'

const LOOK_EVERY = 4_000

/** Sends the e-mail at hand, exactly as its user has left it, and never twice. */
export function useSending({ message, draft, form, show, noteShown, run }: Desk) {
  const user = useUserStore()
  const onboarding = useOnboardingStore()
  const todos = useEmailTodosStore()
  const edits = useUnsentEdits()

  const look = (id: string) => emailApplicationApi.get({ id }, { silent: true }).catch(() => null)

  /** Hands over what was edited; the answer can be sent. */
  async function save(): Promise<EmailDraft | null> {
    const known = draft.value
    if (!known) return null
    message.value = ''
    form.value.body = trimTrailingEmailLines(form.value.body)
    try {
      const saved = await emailApplicationApi.preview({ id: known.id, body: form.value })
      edits.drop(known)
      if (!show(saved)) return null
      noteShown(saved)
      return saved
    } catch {
      message.value = '预览准备失败，请核对邮件和附件后重试'
      await lookAgain(known)
      return null
    }
  }

  /** Another window may have sent or changed the e-mail, or only the answer was lost. */
  async function lookAgain(known: EmailDraft): Promise<void> {
    const fresh = await look(known.id)
    if (!fresh || draft.value?.id !== fresh.id) return
    if (isLockedDraft(fresh)) {
      message.value = ''
      show(fresh)
    } else if (fresh.revision !== known.revision) {
      const typed = { ...form.value, revision: fresh.revision }
      draft.value = fresh
      form.value = typed
      if (JSON.stringify(composeOf(fresh)) === JSON.stringify(typed)) return
      message.value = '这封邮件在别的窗口改过。再次发送会以这里的内容为准。'
    }
  }

  async function sendNow(): Promise<void> {
    const saved = await save()
    if (!saved) return
    const { id, revision } = saved
    // Without an answer, only the server knows whether it went out.
    const after = await emailApplicationApi
      .send({ id, body: { revision, confirmed: true } })
      .catch(() => look(id))
    if (after && show(after) && after.status === 'SENT') onboarding.refresh(true).catch(() => {})
    void user.fetchUserInfo()
    void todos.refresh()
  }

  const poller = usePoller(
    async () => {
      const id = draft.value?.id
      const fresh = id && (await look(id))
      if (!fresh || draft.value?.id !== id || fresh.status === 'SENDING') return false
      show(fresh)
      void todos.refresh()
      return true
    },
    { every: LOOK_EVERY },
  )
  watch(
    () => draft.value?.status === 'SENDING' && draft.value.id,
    (isSending) => (isSending ? poller.start() : poller.stop()),
  )

  return { save, send: () => run('sending', sendNow) }
}
