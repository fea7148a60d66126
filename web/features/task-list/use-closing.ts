import { ref } from 'vue'
import { openDestructiveConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import {
  bridgeErrorMessage,
  closeApplyTask,
  closeDesktopAgentApplication,
  confirmTaskClose,
  isDesktopTaskElsewhere,
  sendTaskMessage,
  useTasksStore,
} from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/task'
import { TrackingEventType } from '@/web/model/usage-event-names'
import { manualDoneReply } from '@/web/model/waiting-hint'
import { toast } from '@/web/ui/toast'

const RUNS_ELSEWHERE = '当前这个网申任务是在桌面端启动的，确认关闭吗？'

interface ClosingParts {
  /** Takes the user to the submission that waits for their word. */
  open: (task: ApplicationTask) => void
  /** Everything chosen is closed. */
  finish: () => void
}

/** Closes applications from the list, one run at a time, and asks before work is lost. */
export function useClosing({ open, finish }: ClosingParts) {
  const store = useTasksStore()
  const { track } = useTracking()
  const isClosing = ref(false)
  /** The task that is being closed right now. */
  const closingId = ref<string | null>(null)

  async function close(tasks: ApplicationTask[], isBatch = false): Promise<void> {
    if (isClosing.value || tasks.length === 0) return
    isClosing.value = true
    try {
      const elsewhere = new Set<string>()
      for (const task of tasks) if (await isDesktopTaskElsewhere(task)) elsewhere.add(task.id)
      if (await mayClose(tasks, elsewhere, isBatch)) await closeAll(tasks, elsewhere, isBatch)
    } catch (error) {
      toast.error('关闭任务失败', { description: bridgeErrorMessage(error) })
    } finally {
      closingId.value = null
      isClosing.value = false
    }
  }

  async function mayClose(tasks: ApplicationTask[], elsewhere: Set<string>, isBatch: boolean) {
    const [first] = tasks
    const isAway = !isBatch && elsewhere.size > 0
    if (!isBatch && !isAway && first) {
      const choice = await confirmTaskClose(first, 'card')
      if (choice === 'close') return true
      if (choice === 'check') await askAgentToCheck(first)
      if (choice === 'confirm') open(first)
      if (choice !== null) return false
    }
    const one = isAway ? RUNS_ELSEWHERE : '关闭这个任务？'
    return ask(isBatch ? `关闭所选的 ${tasks.length} 个任务？` : one)
  }

  const ask = async (message: string) =>
    (await openDestructiveConfirmDialog(message, {
      title: '关闭任务',
      confirmText: '关闭任务',
    })) === true

  async function closeAll(tasks: ApplicationTask[], elsewhere: Set<string>, isBatch: boolean) {
    let closed = 0
    let skipped = 0
    for (const task of tasks) {
      closingId.value = task.id
      const isAway = elsewhere.has(task.id)
      const name = task.company ?? task.jobPosition ?? task.id
      if (isBatch && isAway && !(await ask(`${name}：${RUNS_ELSEWHERE}`))) {
        skipped++
        continue
      }
      if (await closeOne(task, isAway, isBatch)) closed++
    }
    const failed = tasks.length - closed - skipped
    if (isBatch) noteBatch(tasks.length, closed, failed)
    if (closed === tasks.length) {
      toast.success(isBatch ? `已关闭 ${closed} 个任务` : '任务已关闭')
      finish()
    } else if (failed > 0) toast.warning(`已关闭 ${closed} 个，${failed} 个没关掉`)
    void useUserStore().fetchUserInfo()
  }

  /** A failed request has told its reason; the others are closed all the same. */
  async function closeOne(task: ApplicationTask, isAway: boolean, isBatch: boolean) {
    try {
      store.handleTaskUpdate(
        await (isAway ? closeDesktopAgentApplication(task.id) : closeApplyTask(task.id)),
      )
    } catch {
      return false
    }
    const metadata = { taskId: task.id, source: isBatch ? 'batch' : 'card' }
    void track({ eventType: TrackingEventType.APPLICATION_TASK_CLOSED, metadata })
    return true
  }

  function noteBatch(requested: number, closed: number, failed: number): void {
    const metadata = { requested, failed, origin: 'manual', web: closed, email: 0 }
    const eventType = TrackingEventType.APPLICATION_BATCH_CLOSED
    void track({ eventType, value: closed, metadata })
  }

  async function askAgentToCheck({ id }: ApplicationTask): Promise<void> {
    store.handleTaskUpdate(await sendTaskMessage(id, manualDoneReply))
    toast.success('已让助手检查登录状态', {
      description: '已登录会接着填写；还没登录会留在「待你处理」里。',
    })
  }

  return { isClosing, closingId, close }
}
