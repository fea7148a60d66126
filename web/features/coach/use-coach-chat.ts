import { computed, onScopeDispose, ref, watch } from 'vue'
import { useDrafts } from '@/web/core/drafts'
import { failureText, showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import {
  attemptFor,
  createChatDrafts,
  removeFiles,
  textAfter,
  withLine,
} from '@/web/features/composer'
import type { CoachSession } from '@/web/model/agents/coach'
import { formatQuestionAnswers, isConsent, type QuestionAnswer } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import { toast } from '@/web/ui/toast'
import { coachApi } from './coach-api'
import { addFiles, fileLine, resumeLine, resumeProblem } from './coach-files'
import { useCoachConversation } from './use-coach-conversation'

export const longestMessage = 4000
const NO_TEXT = { text: '' }

/** What the user says to the job assistant, and what they do with its conversations. */
export function useCoachChat(isSeen: () => boolean) {
  const conversation = useCoachConversation(isSeen)
  const { session, loading, loadError, follow, refresh, open, whileShown } = conversation
  const user = useUserStore()

  const texts = useDrafts()
  const nameOf = (id: string) => `coach-chat:${id}`
  const drafts = createChatDrafts({
    find: (id) => texts.find(nameOf(id), NO_TEXT)?.text ?? '',
    keep: (id, text) => texts.keep(nameOf(id), NO_TEXT, { text }),
  })
  /** Whose text it is has to be known before anything is written. */
  const draftId = computed(() => (texts.owner() === null ? null : (session.value?.id ?? null)))
  const draft = computed(() => drafts.draftOf(draftId.value))
  watch(
    () => draft.value.text,
    () => drafts.keepTexts(),
  )
  watch(
    () => user.account,
    () => drafts.forgetAll(),
  )
  onScopeDispose(() => drafts.forgetAll())

  const creating = ref(false)
  const stopping = ref(false)
  const running = computed(() => session.value?.status === 'RUNNING')
  const busy = computed(() => draft.value.busy || draft.value.uploading || creating.value)
  const canType = computed(
    () => draftId.value !== null && !loading.value && !loadError.value && !creating.value,
  )
  const canSend = computed(() => canType.value && !busy.value && !stopping.value)

  const addLine = (line: string) => void (draft.value.text = withLine(draft.value.text, line))

  async function submit(): Promise<void> {
    const own = draft.value
    const shown = session.value
    const { text } = own
    const files = [...own.files]
    if (!canSend.value || !shown || (!text.trim() && files.length === 0)) return
    const isShown = whileShown()
    own.busy = true
    own.error = ''
    try {
      const lines = [text.trim()]
      for (const file of files) lines.push(await fileLine(file))
      if (!isShown()) return
      const message = lines.filter(Boolean).join('\n')
      if (message.length > longestMessage) throw new Error(`消息不能超过 ${longestMessage} 字`)
      own.attempt = attemptFor(own.attempt, message)
      const body = { message, clientMessageId: own.attempt.id, sessionId: shown.id }
      const taken = await coachApi.say({ body }, { silent: true })
      own.attempt = null
      own.text = textAfter(text, own.text)
      removeFiles(
        own,
        files.map(({ key }) => key),
      )
      if (isShown()) follow(taken)
    } catch (error) {
      own.error = failureText(error, '发送未确认，请重试')
      void refresh()
    } finally {
      own.busy = false
    }
  }

  const answeringId = ref<string | null>(null)

  async function answerQuestion(callId: string, answers: QuestionAnswer[]): Promise<void> {
    const shown = session.value
    const card = collectQuestionCards(conversation.messages.value).find(
      (one) => one.callId === callId,
    )
    if (!shown || !card || !canSend.value || answeringId.value !== null) return
    const isShown = whileShown()
    answeringId.value = callId
    const message = formatQuestionAnswers(card.questions, answers).slice(0, longestMessage)
    const ids = { clientMessageId: crypto.randomUUID(), sessionId: shown.id }
    // Other servers' assistants read an answer as it is written.
    const isOurs = card.questions.every(isConsent)
    const body = { message, ...ids, ...(isOurs && { questionReply: { callId, answers } }) }
    try {
      const taken = await coachApi.say({ body })
      if (isShown()) follow(taken)
    } catch (error) {
      showFailure(error, '回答未确认，请重试')
      void refresh()
    } finally {
      answeringId.value = null
    }
  }

  async function uploadResume(file: File): Promise<void> {
    const own = draft.value
    if (!canSend.value) return
    const problem = resumeProblem(file)
    if (problem) {
      toast.error(problem)
      return
    }
    const isShown = whileShown()
    own.uploading = true
    try {
      const line = await resumeLine(file)
      if (!isShown()) return
      addLine(line)
      toast.success('简历已保存，可以发送给助手继续整理')
    } catch (error) {
      showFailure(error, '简历上传失败，请重试')
    } finally {
      own.uploading = false
    }
  }

  async function stop(): Promise<void> {
    const shown = session.value
    if (!shown || stopping.value) return
    stopping.value = true
    try {
      const stopped = await coachApi.stop({ query: { sessionId: shown.id } })
      if (stopped.id === session.value?.id) conversation.take(stopped)
    } catch (error) {
      showFailure(error, '没能停止，请重试')
    } finally {
      stopping.value = false
      void refresh()
    }
  }

  /** Answers whether the conversation shown is the new one already. */
  async function create(): Promise<boolean> {
    if (busy.value) return false
    const isShown = whileShown()
    creating.value = true
    try {
      const { id } = await coachApi.create()
      if (!isShown()) return false
      if (id === session.value?.id) return true
      open(id)
    } catch (error) {
      showFailure(error, '没能开启新对话，请重试')
    } finally {
      creating.value = false
    }
    return false
  }

  return {
    ...conversation,
    draft,
    creating,
    stopping,
    running,
    busy,
    canType,
    canSend,
    addLine,
    submit,
    answeringId,
    answerQuestion,
    uploadResume,
    stop,
    create,
    renamed(record: CoachSession): void {
      if (record.id === session.value?.id) conversation.take(record)
    },
    addFiles: (files: File[]) => addFiles(draft.value, files),
    removeFile(key: string): void {
      if (!busy.value) removeFiles(draft.value, [key])
    },
  }
}
