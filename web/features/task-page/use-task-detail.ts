import { computed, ref, type Ref, watch } from 'vue'
import { showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { confirmationTexts, wantsChange } from '@/web/features/agent-cards'
import {
  answerSubmissionConfirmation,
  answerUserQuestion as sendAnswers,
  closeApplyTask,
  isTerminalTaskStatus,
  markTaskReviewRead,
  stopApplyTask,
  useTasksStore,
} from '@/web/features/tasks'
import type { QuestionReply } from '@/web/model/agents/question'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { useTaskMessages } from './use-task-messages'
import { useTaskReads } from './use-task-reads'

/** One application task with its conversation, and everything that its user can do there. */
export function useTaskDetail(taskId: () => string) {
  const store = useTasksStore()
  const { track } = useTracking()
  const stopping = ref(false)
  const closing = ref(false)
  const confirming = ref(false)
  const answeringId = ref<string | null>(null)

  const reads = useTaskReads(taskId)
  const { catchUp } = reads
  const messages = useTaskMessages({ taskId, isBlocked: () => confirming.value, catchUp })
  const { sending } = messages

  const task = computed(() => (store.activeTaskId === taskId() ? store.activeTask : null))
  const isTerminal = computed(() => isTerminalTaskStatus(task.value?.status))

  // What others have added or checked is in sight here.
  watch(
    () => task.value?.reviewUnreadAt?.toISOString(),
    (at) => {
      if (at) markTaskReviewRead(taskId(), at).catch(() => {})
    },
    { immediate: true },
  )

  /** The mark stays until the page shows what has come of it. */
  async function act(mark: Ref<boolean>, fallback: string, run: () => Promise<unknown>) {
    mark.value = true
    try {
      await run()
    } catch (error) {
      showFailure(error, fallback)
    }
    await catchUp()
    mark.value = false
  }

  async function stopTask(): Promise<void> {
    const shown = task.value
    if (shown?.status !== 'RUNNING' || stopping.value) return
    await act(stopping, '停止失败', async () => {
      await stopApplyTask(shown.id)
      toast.success('已让岚舟 AI 停下')
    })
  }

  async function closeTask(): Promise<void> {
    const shown = task.value
    if (!shown || isTerminal.value || closing.value) return
    await act(closing, '关闭失败', async () => {
      store.handleTaskUpdate(await closeApplyTask(shown.id))
      const eventType = TrackingEventType.APPLICATION_TASK_CLOSED
      void track({ eventType, metadata: { taskId: shown.id, source: 'detail' } })
      toast.success('任务已关闭')
      void useUserStore().fetchUserInfo()
    })
  }

  async function confirmSubmission(approved: boolean): Promise<void> {
    const { id = '', status, submissionConfirmation: asked } = task.value ?? {}
    const isAsked = status === 'IDLE' && asked?.status === 'pending'
    if (!isAsked || confirming.value || sending.value) return
    await act(confirming, '投递确认失败', async () => {
      await answerSubmissionConfirmation(id, asked.id, approved)
      if (wantsChange(asked.operation, approved)) {
        toast.success('已暂缓本次操作，可继续修改申请内容')
      } else if (!approved) toast.success(confirmationTexts(asked.operation).declined)
    })
  }

  async function answerUserQuestion(reply: QuestionReply): Promise<void> {
    const id = task.value?.id
    const isBusy = sending.value || confirming.value || stopping.value || closing.value
    if (!id || isTerminal.value || isBusy) return
    answeringId.value = reply.callId
    await act(sending, '提交回答失败', async () => {
      const { accepted, message } = await sendAnswers(id, reply)
      if (!accepted) throw new Error(message || '问题已失效，请刷新后重试')
    })
    answeringId.value = null
  }

  return {
    ...reads,
    ...messages,
    task,
    isTerminal,
    messages: computed(() => store.activeTaskMessages),
    streaming: computed(() => store.activeTaskDraft),
    stopping,
    closing,
    confirming,
    answeringId,
    stopTask,
    closeTask,
    confirmSubmission,
    answerUserQuestion,
  }
}
