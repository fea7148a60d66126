import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { provideDraftOwner, useDrafts } from '@/web/core/drafts'
import { failureText } from '@/web/core/failure'
import { wantsChange } from '@/web/features/agent-cards'
import {
  attemptFor,
  type ChatDraft,
  createChatDrafts,
  removeFiles,
  type SendAttempt,
  textAfter,
} from '@/web/features/composer'
import { bridgeErrorMessage } from '@/web/features/tasks'
import { formatQuestionAnswers, type QuestionAnswer } from '@/web/model/agents/question'
import { collectQuestionCards } from '@/web/model/agents/question-cards'
import type { ChatBridge } from '@/web/model/client/desktop-bridges'
import type { ChatState, ChatStateInput } from '@/web/model/client/desktop-state'
import { toast } from '@/web/ui/toast'
import {
  addFiles,
  attachmentOf,
  attachResume,
  keptAttachments,
  resumeProblem,
} from './desktop-chat-files'
import { hasEnded, shownConfirmation } from './desktop-chat-rules'
import { createStateReader } from './desktop-chat-state'

const NO_TEXT = { text: '' }

/** What the client's chat bridge answers, and what the user does through it. */
export function useDesktopChat(bridge: ChatBridge | undefined) {
  const state = shallowRef<ChatState | null>(null)
  const signedInUid = () => state.value?.ownerUid ?? null
  provideDraftOwner(signedInUid)
  const texts = useDrafts(signedInUid)
  const nameOf = (taskId: string) => `desktop-chat:${taskId}`
  const drafts = createChatDrafts(
    {
      find: (taskId) => texts.find(nameOf(taskId), NO_TEXT)?.text ?? '',
      keep: (taskId, text) => texts.keep(nameOf(taskId), NO_TEXT, { text }),
    },
    keptAttachments(signedInUid),
  )
  const task = computed(() => state.value?.task ?? null)
  const draft = shallowRef(drafts.draftOf(null))
  watch(
    () => draft.value.text,
    () => drafts.keepTexts(),
  )
  watch(
    () => [...draft.value.files],
    () => drafts.keepFiles(),
  )
  const confirming = ref(false)
  const answeringId = ref<string | null>(null)

  const canSend = computed(
    () =>
      bridge !== undefined &&
      !!state.value?.ready &&
      !state.value.agentError &&
      !hasEnded(task.value) &&
      !task.value?.stopping &&
      !draft.value.busy &&
      !draft.value.uploading,
  )
  const canStop = computed(
    () => bridge !== undefined && !!task.value?.inFlight && !task.value.stopping,
  )

  const read = createStateReader()

  function take(value: ChatStateInput): void {
    const shown = state.value
    if (shown && value.revision < shown.revision) return
    const next = read(value)
    // What was typed before anybody was known stays.
    const isOthers = shown !== null || draft.value.text === ''
    if (isOthers && next.ownerUid !== shown?.ownerUid) drafts.forgetAll()
    state.value = next
    drafts.adopt(next.task?.id)
    draft.value = drafts.draftOf(next.task?.id)
  }

  const stopListening = bridge?.onState(take)
  void bridge?.state().then(take, (error: unknown) => tell(draft.value, error))
  onBeforeUnmount(() => {
    stopListening?.()
    drafts.forgetAll()
  })

  /** Failures belong to the draft they began with, even when another task is shown by then. */
  function tell(own: ChatDraft, error: unknown, fallback = '操作失败，请重试'): void {
    own.error = bridgeErrorMessage(failureText(error, fallback))
  }

  async function attempt(run: (bridge: ChatBridge) => Promise<unknown>): Promise<void> {
    if (!bridge) return
    const own = draft.value
    own.error = ''
    try {
      await run(bridge)
    } catch (error) {
      tell(own, error)
    }
  }

  const ownerCheck = () => {
    const owner = signedInUid()
    return { owner, isCurrent: () => signedInUid() === owner }
  }

  interface Outgoing {
    text: string
    files: ChatDraft['files']
    attempt: SendAttempt
  }

  async function deliver(own: ChatDraft, { text, files, attempt: { id } }: Outgoing) {
    const { owner, isCurrent } = ownerCheck()
    const taskId = task.value?.id ?? null
    const attachments = []
    for (const file of files) attachments.push(await attachmentOf(file))
    if (!isCurrent()) throw new Error('登录账号已变化，请重新发送')
    await bridge?.send({
      taskId,
      newTaskId: own.newTaskId,
      ownerUid: owner,
      clientMessageId: id,
      text: text.trim(),
      attachments,
    })
  }

  async function send(own: ChatDraft, message: Outgoing, onSent: () => void): Promise<void> {
    own.busy = true
    own.error = ''
    try {
      await deliver(own, message)
      onSent()
    } catch (error) {
      tell(own, error, '发送失败，请重试')
    } finally {
      own.busy = false
    }
  }

  async function submit(): Promise<void> {
    const own = draft.value
    const { text } = own
    const files = [...own.files]
    if (!canSend.value || (!text.trim() && files.length === 0)) return
    const keys = files.map(({ key }) => key)
    own.attempt = attemptFor(own.attempt, JSON.stringify([text, keys]))
    await send(own, { text, files, attempt: own.attempt }, () => {
      own.attempt = null
      own.text = textAfter(text, own.text)
      removeFiles(own, keys)
    })
  }

  const fixedAttempts = new WeakMap<ChatDraft, SendAttempt>()

  /** A message of its own: what the user has typed and attached waits untouched. */
  async function sendFixed(text: string): Promise<void> {
    const own = draft.value
    if (!canSend.value) return
    const fixed = attemptFor(fixedAttempts.get(own) ?? null, text)
    fixedAttempts.set(own, fixed)
    await send(own, { text, files: [], attempt: fixed }, () => fixedAttempts.delete(own))
  }

  async function uploadResume(file: File): Promise<void> {
    const own = draft.value
    if (!canSend.value) return
    own.error = resumeProblem(own, file) ?? ''
    if (own.error) return
    own.uploading = true
    try {
      await attachResume(own, file, ownerCheck().isCurrent)
    } catch (error) {
      own.error = failureText(error, '简历上传失败')
    } finally {
      own.uploading = false
    }
  }

  async function answerQuestion(callId: string, answers: QuestionAnswer[]): Promise<void> {
    const shown = task.value
    const card = collectQuestionCards(shown?.messages ?? []).find((one) => one.callId === callId)
    if (!shown || !card || answeringId.value !== null) return
    answeringId.value = callId
    const text = formatQuestionAnswers(card.questions, answers)
    // Only plain data crosses to the client.
    const plain = JSON.parse(JSON.stringify(answers)) as QuestionAnswer[]
    await attempt((client) => client.answerQuestion(shown.id, { callId, answers: plain, text }))
    answeringId.value = null
  }

  async function confirm(approved: boolean): Promise<void> {
    const shown = task.value
    const confirmation = shownConfirmation(shown)
    if (!shown || !confirmation || confirming.value) return
    confirming.value = true
    await attempt(async (client) => {
      await client.confirm(shown.id, confirmation.id, approved)
      if (wantsChange(confirmation.operation, approved)) {
        toast.success('已暂停提交，可在当前申请中说明需要修改的内容')
      }
    })
    confirming.value = false
  }

  async function stop(): Promise<void> {
    const id = task.value?.id
    if (id && canStop.value) await attempt((client) => client.stop(id))
  }

  return {
    state,
    task,
    draft,
    canSend,
    canStop,
    confirming,
    answeringId,
    submit,
    sendFixed,
    uploadResume,
    answerQuestion,
    confirm,
    stop,
    openApplication: async (id: string) => attempt((client) => client.selectApplication(id)),
    addFiles: (files: File[]) => addFiles(draft.value, files),
    removeFile(key: string): void {
      if (!draft.value.busy) removeFiles(draft.value, [key])
    },
  }
}
