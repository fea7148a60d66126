import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { ApplicationTask } from '@/web/model/applications/task'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { getTaskCloseCheck } from './task-api'
import { taskTitle } from './task-status'

/**
 * `confirm`: take the user to the submission that waits for them; `check`: let the agent look at the
 * page first; `close`: close without asking again; `cancel`: do nothing.
 */
export type TaskCloseChoice = 'confirm' | 'check' | 'close' | 'cancel'

type Waiting = Pick<ApplicationTask, 'status' | 'pendingSubmission' | 'submissionConfirmation'>

/** The form is filled in, and only the user's word is missing. */
export function isAwaitingSubmitConfirmation(task: Waiting): boolean {
  const { status, pendingSubmission, submissionConfirmation: asked } = task
  const isSubmit = asked?.status === 'pending' && (asked.operation ?? 'submit') === 'submit'
  return status === 'IDLE' && !pendingSubmission && isSubmit
}

const choiceOf = <Yes>(answer: boolean | null, yes: Yes): Yes | 'close' | 'cancel' => {
  if (answer === null) return 'cancel'
  return answer ? yes : 'close'
}

/** What the user did on the site and the agent has not seen yet. */
async function findUncheckedStep(taskId: string) {
  const check = await getTaskCloseCheck(taskId).catch(() => null)
  return check?.checkFirst ? check.purpose : null
}

/** Asks before work is lost. Null: nothing speaks against closing, so the caller asks its own way. */
export async function confirmTaskClose(
  task: Waiting & Pick<ApplicationTask, 'id' | 'company' | 'jobPosition' | 'url'>,
  source: 'card' | 'detail',
): Promise<TaskCloseChoice | null> {
  const { track } = useTracking()
  const facts = { taskId: task.id, source }
  if (isAwaitingSubmitConfirmation(task)) {
    const answer = await openConfirmDialog(
      '助手已经填好，在等你核对清单后点「确认投递」。直接关闭就不会投递。',
      {
        title: '这份申请还没投出去',
        description: `${taskTitle(task)}\n如果你已经在网页里自己提交过，可以选「仍然关闭」。`,
        confirmText: '去确认投递',
        cancelText: '仍然关闭',
      },
    )
    const choice = choiceOf(answer, 'confirm' as const)
    const eventType = TrackingEventType.APPLICATION_CLOSE_UNSUBMITTED_PROMPT
    void track({ eventType, metadata: { ...facts, choice } })
    return choice
  }

  const purpose = await findUncheckedStep(task.id)
  if (!purpose) return null
  const [step, done] = purpose === 'verification' ? ['验证', '通过验证'] : ['登录', '登录']
  const answer = await openConfirmDialog(
    `你在网页里操作过${step}，还没让助手检查。如果已经${step}成功，助手检查后会接着填写；直接关闭会释放浏览器，${step}进度也会丢失。`,
    {
      title: `先检查是否已${done}？`,
      description: `${taskTitle(task)}\n仍然关闭：任务不可再继续。`,
      confirmText: `先检查是否已${done}`,
      cancelText: '仍然关闭',
    },
  )
  const choice = choiceOf(answer, 'check' as const)
  const eventType = TrackingEventType.APPLICATION_CLOSE_CHECK_PROMPT
  void track({ eventType, metadata: { ...facts, purpose, choice } })
  return choice
}
