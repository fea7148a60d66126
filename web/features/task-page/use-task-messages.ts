import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { isUnanswered } from '@/web/core/api/api-error'
import { useDrafts, useTextDraft } from '@/web/core/drafts'
import { showFailure } from '@/web/core/failure'
import {
  attemptFor,
  type ChatFile,
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  pendingAttachment,
  releasePreviews,
  type SendAttempt,
  storeFile,
  textAfter,
} from '@/web/features/composer'
import { asGuess, isTerminalTaskStatus, sendTaskMessage, useTasksStore } from '@/web/features/tasks'
import type { DeliveryState, TaskMessage } from '@/web/model/applications/task-message'
import { toast } from '@/web/ui/toast'

interface MessageParts {
  taskId: () => string
  /** Something else that the user asked for is under way. */
  isBlocked: () => boolean
  catchUp: () => Promise<void>
}

/** What the user writes to the agent of the page's task. */
export function useTaskMessages({ taskId, isBlocked, catchUp }: MessageParts) {
  const store = useTasksStore()
  const drafts = useDrafts()
  const draftName = () => `chat:${taskId()}`
  const draft = useTextDraft(draftName)
  const attachments = shallowRef<ChatFile[]>([])
  const sending = ref(false)

  const canSend = computed(() => {
    const status = store.activeTask?.status
    const isOpen = status !== undefined && status !== 'QUEUED' && !isTerminalTaskStatus(status)
    return isOpen && !sending.value && !isBlocked()
  })

  function dropAttachments(): void {
    releasePreviews(attachments.value)
    attachments.value = []
  }
  onScopeDispose(dropAttachments)

  function addAttachments(files: File[]): void {
    if (!canSend.value) return
    for (const file of files) {
      if (attachments.value.length >= maxTaskAttachments) {
        toast.warning(`每条消息最多添加 ${maxTaskAttachments} 个附件`)
        return
      }
      if (file.size === 0 || file.size > maxTaskAttachmentBytes) {
        toast.warning(`「${file.name}」为空或超过 10MB，请重新选择`)
      } else {
        attachments.value = [...attachments.value, pendingAttachment(file)]
      }
    }
  }

  function removeAttachment(key: string): void {
    if (sending.value) return
    releasePreviews(attachments.value.filter((one) => one.key === key))
    attachments.value = attachments.value.filter((one) => one.key !== key)
  }

  /** The message as the page shows it before the server's copy, which has the same id. */
  function shownCopy(id: string, clientMessageId: string, text: string) {
    const last = store.activeTaskMessages.at(-1)
    const base = {
      id: `${id}:${clientMessageId}`,
      taskId: id,
      turn: last?.turn ?? 0,
      seq: (last?.seq ?? 0) + 1,
      role: 'user' as const,
      type: 'text' as const,
      createdAt: new Date(),
    }
    return (delivery: DeliveryState): TaskMessage =>
      asGuess({ ...base, content: { type: 'text', text, delivery } })
  }

  let attempt: SendAttempt | null = null

  /** Answers whether the server took the message. */
  async function sendText(text: string, files: readonly ChatFile[] = []): Promise<boolean> {
    const task = store.activeTask
    const message = text.trim()
    if (!task || !canSend.value) return false
    if (!message && files.length === 0) {
      toast.warning('消息不能为空')
      return false
    }
    const signature = JSON.stringify([task.id, message, files.map(({ key }) => key)])
    attempt = attemptFor(attempt, signature)
    const { id: clientMessageId } = attempt
    const names = files.map(({ file }) => file.name).join('、')
    const copy = shownCopy(task.id, clientMessageId, message || names)
    sending.value = true
    store.handleTaskMessage(copy('sending'))
    try {
      const ids: number[] = []
      for (const one of files) ids.push(await storeFile(one, one.file.name))
      store.handleTaskUpdate(await sendTaskMessage(task.id, message, ids, clientMessageId))
      attempt = null
      void catchUp()
      return true
    } catch (error) {
      store.handleTaskMessage(copy(isUnanswered(error) ? 'unconfirmed' : 'failed'))
      showFailure(error, '发送失败')
      return false
    } finally {
      sending.value = false
    }
  }

  /** Answers whether the server took the message. */
  async function submitDraft(): Promise<boolean> {
    const text = draft.value
    const files = attachments.value
    const name = draftName()
    const isSent = await sendText(text, files)
    if (!isSent) return false
    if (draftName() !== name) {
      drafts.drop(name)
      return true
    }
    draft.value = textAfter(text, draft.value)
    dropAttachments()
    return true
  }

  // Its text waits with each task, its files go.
  watch(taskId, dropAttachments)

  return {
    draft,
    attachments,
    sending,
    canSend,
    addAttachments,
    removeAttachment,
    sendText,
    submitDraft,
  }
}
