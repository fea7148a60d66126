import { reactive, ref } from 'vue'
import { useTextDraft } from '@/web/core/drafts'
import { showFailure } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { feedbackApi } from './feedback-api'
import { useFeedbackStore } from './feedback-store'

/** New feedback. What was typed stays until it is sent, even when the dialog closes meanwhile. */
export function useFeedbackForm() {
  const feedback = useFeedbackStore()
  const user = useUserStore()
  const login = createFence(() => user.account)
  const draft = reactive({
    content: useTextDraft(() => 'feedback'),
    contact: useTextDraft(() => 'feedback-contact'),
  })
  const submitting = ref(false)
  /** The user is being thanked. */
  const submitted = ref(false)

  async function submit(): Promise<void> {
    const content = draft.content.trim()
    if (!content || submitting.value) return
    submitting.value = true
    const current = login.join()
    const page = feedback.composerPage || location.pathname
    try {
      const contact = draft.contact.trim() || undefined
      const body = { content, contact, page, taskId: feedback.composerTaskId }
      const { id } = await feedbackApi.submit({ body })
      // The next user must not find this letter among their own.
      if (!current()) return
      const createdAt = new Date().toISOString()
      feedback.upsert({
        id,
        content,
        page,
        status: 'open',
        messages: [],
        unread: false,
        createdAt,
      })
      Object.assign(draft, { content: '', contact: '' })
      submitted.value = feedback.inboxOpen
      await feedback.openConversation(id)
    } catch (error) {
      showFailure(error, '提交失败，请重试')
    } finally {
      submitting.value = false
    }
  }

  return { draft, submitting, submitted, submit }
}

/** An answer in the thread that is shown. */
export function useFeedbackReply() {
  const feedback = useFeedbackStore()
  const reply = useTextDraft(() => `feedback:${feedback.activeId}`)
  const sending = ref(false)

  async function send(): Promise<void> {
    const content = reply.value.trim()
    const { active } = feedback
    if (!active || !content || sending.value) return
    sending.value = true
    try {
      await feedback.send(active.id, content)
      reply.value = ''
    } catch (error) {
      showFailure(error, '发送失败，请重试')
    } finally {
      sending.value = false
    }
  }

  return { reply, sending, send }
}
