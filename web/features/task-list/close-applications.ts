import {
  type ConfirmOptions as AllConfirmOptions,
  openDestructiveConfirmDialog,
} from '@/web/core/dialogs/open-confirm-dialog'
import { showFailure } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { type EmailTodoRow, pendingCountText } from '@/web/features/email-applications'
import {
  closeApplyTask,
  closeDesktopAgentApplication,
  confirmTaskClose,
  isDesktopTaskElsewhere,
  sendTaskMessage,
  taskTitle,
  useTasksStore,
} from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import { manualDoneReply } from '@/web/model/applications/waiting-hint'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'

const RUNS_ELSEWHERE = '当前这个网申任务是在桌面端启动的，确认关闭吗？'

type ConfirmOptions = Omit<AllConfirmOptions, 'message'>

const CLOSES: ConfirmOptions = { title: '关闭任务', confirmText: '关闭任务' }

export interface ClosingParts {
  /** Takes the user to the submission that waits for their word. */
  open: (task: ApplicationTask) => void
  /** Answers how many of them could be closed. */
  closeEmails: (rows: EmailTodoRow[]) => Promise<number>
  /** Everything chosen is closed. */
  finish: () => void
  /** What is being closed right now: a task's id, or keys of e-mail rows. */
  noteProgress: (ids: readonly string[]) => void
}

export interface ClosingChoice {
  tasks: ApplicationTask[]
  emails?: EmailTodoRow[]
  /** Several were ticked, not one closed from its row. */
  isBatch?: boolean
}

/** Closes applications one after another, and asks before work is lost. */
export async function closeApplications(
  { tasks, emails = [], isBatch = false }: ClosingChoice,
  { open, closeEmails, finish, noteProgress }: ClosingParts,
): Promise<void> {
  const store = useTasksStore()
  const { track } = useTracking()

  async function mayClose(elsewhere: Set<string>) {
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
    // Rows look alike, and the wrong one's filled-in form would be gone.
    if (!isBatch) return ask(one, { ...CLOSES, ...(first && { description: taskTitle(first) }) })
    const message = `关闭所选的 ${pendingCountText(tasks.length, emails.length)}？`
    if (emails.length === 0) return ask(message)
    const description = '关掉的邮件不会再发送，还没写的链接直接移除。'
    return ask(message, { title: '关闭投递', confirmText: '关闭', description })
  }

  const ask = async (message: string, words: ConfirmOptions = CLOSES) =>
    (await openDestructiveConfirmDialog(message, words)) === true

  async function closeAll(elsewhere: Set<string>) {
    let closedTasks = 0
    let skipped = 0
    for (const task of tasks) {
      noteProgress([task.id])
      const isAway = elsewhere.has(task.id)
      const name = task.company ?? task.jobPosition ?? task.id
      if (isBatch && isAway && !(await ask(`${name}：${RUNS_ELSEWHERE}`))) {
        skipped++
        continue
      }
      if (await closeOne(task, isAway)) closedTasks++
    }
    noteProgress(emails.map(({ key }) => key))
    const closedEmails = emails.length > 0 ? await closeEmails(emails) : 0
    const closed = closedTasks + closedEmails
    const requested = tasks.length + emails.length
    const failed = requested - closed - skipped
    if (isBatch) noteBatch(requested, failed, closedTasks, closedEmails)
    if (closed === requested) {
      const text = `已关闭 ${pendingCountText(closedTasks, closedEmails)}`
      toast.success(isBatch ? text : '任务已关闭')
      finish()
    } else if (failed > 0) {
      const description = '邮件可能刚开始写或已经发出，列表已刷新。'
      const more = closedEmails < emails.length ? { description } : undefined
      toast.warning(`已关闭 ${closed} 个，${failed} 个没关掉`, more)
    }
    if (tasks.length > 0) void useUserStore().fetchUserInfo()
  }

  /** A task that can't be closed keeps none of the others open. */
  async function closeOne(task: ApplicationTask, isAway: boolean) {
    try {
      store.handleTaskUpdate(
        await (isAway ? closeDesktopAgentApplication(task.id) : closeApplyTask(task.id)),
      )
    } catch (error) {
      showFailure(error, '关闭失败，请重试')
      return false
    }
    const metadata = { taskId: task.id, source: isBatch ? 'batch' : 'card' }
    void track({ eventType: TrackingEventType.APPLICATION_TASK_CLOSED, metadata })
    return true
  }

  function noteBatch(requested: number, failed: number, web: number, email: number): void {
    const metadata = { requested, failed, origin: 'manual', web, email }
    const eventType = TrackingEventType.APPLICATION_BATCH_CLOSED
    void track({ eventType, value: web + email, metadata })
  }

  async function askAgentToCheck({ id }: ApplicationTask): Promise<void> {
    try {
      store.handleTaskUpdate(await sendTaskMessage(id, manualDoneReply))
    } catch (error) {
      showFailure(error, '暂时无法让助手检查，请重试')
      return
    }
    toast.success('已让助手检查登录状态', {
      description: '已登录会接着填写；还没登录会留在「待你处理」里。',
    })
  }

  const elsewhere = new Set<string>()
  for (const task of tasks) if (await isDesktopTaskElsewhere(task)) elsewhere.add(task.id)
  if (await mayClose(elsewhere)) await closeAll(elsewhere)
}
