import type { ServerCopies } from '@/src/main/account'
import { addMessage, type ClientState, type DesktopTask, queueTask, tabUrl } from '@/src/main/tasks'
import { saidForUser } from '@/web/model/agents/model-texts'
import { askUserQuestionTool as name } from '@/web/model/agents/question'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'
import { cardsOf } from './keep-answers'

export interface GoOnParts {
  state: ClientState
  copies: Pick<ServerCopies, 'tell'>
  drainQueue: () => void
  /** Learns where the user was while the page was theirs: a login made there is kept. */
  logins: { userWasHere(task: DesktopTask, url: string): void }
}

const isAtRest = ({ epoch, pending, status }: DesktopTask) =>
  epoch === null && pending.length === 0 && ['idle', 'needs_user'].includes(status)

const isFree = (task: DesktopTask) =>
  isAtRest(task) && !task.submissionConfirmation && !task.pendingSubmission

const lettersOf = (text: string) => text.replaceAll(/[^\p{L}\p{N}]/gu, '')

/** What was asked has been filled in on the page; what is missing there still is asked anew. */
function closeQuestions(task: DesktopTask): void {
  for (const { callId, state } of cardsOf(task)) {
    const content = { type: 'tool_result', callId, name, isError: true } as const
    if (state === 'open') addMessage(task, 'tool', '', { content })
  }
}

/** What an agent has left to its user is done: it takes up its work by itself. */
export function createGoOn({ state, copies, drainQueue, logins }: GoOnParts) {
  function begin(task: DesktopTask, text: string): void {
    logins.userWasHere(task, tabUrl(state, task))
    task.handledAt = new Date().toISOString()
    task.pending = [{ text, messageId: null, userMessage: false }]
    queueTask(task)
    drainQueue()
  }

  /** What users have sent and no agent has looked at yet; true once the server was out of its reach. */
  const sent = new Map<string, boolean>()

  function lookAtSent(task: DesktopTask): void {
    sent.set(task.id, false)
    begin(task, saidForUser.sent)
  }

  return {
    /** The user has pressed a form's button, such as the one that the agent had named, and the next page is there. */
    afterPress(taskId: string, caption: string, isNamed: boolean): void {
      const task = state.tasks.get(taskId)
      if (!task || !isFree(task)) return
      // Who was to put something right, or has been asked for it, has done so there, and the site has taken it.
      if (!isNamed && !task.todo && task.waitingReason !== 'missing_info') return
      if (task.todo && lettersOf(task.todo.action).includes(lettersOf(caption))) {
        task.todo = null
        if (task.serverTask) void copies.tell(task, { attention: null }).catch(() => {})
      }
      closeQuestions(task)
      begin(task, `我已点击网页上的「${caption}」，请继续。`)
    },
    /**
     * The site should have let its user in by now: the window that it had opened for that is closed, or another
     * application has come in there. Answers whether the agent looks.
     */
    afterLogin(taskId: string): boolean {
      const task = state.tasks.get(taskId)
      if (!task || !isFree(task) || manualAttentionKind(task.todo) === null) return false
      begin(task, '登录应该已经完成，请检查当前页面后继续。')
      return true
    },
    /**
     * The user has sent the application: the site shows by now what has become of it. Where no agent has ever
     * been asked to apply, none is called for.
     */
    afterSending(taskId: string): void {
      const task = state.tasks.get(taskId)
      if (task?.serverTask && isAtRest(task)) lookAtSent(task)
    },
    /** To be called every few seconds, after the server was told what it had missed. */
    lookAgain(): void {
      for (const [id, isCutOff] of sent) {
        const task = state.tasks.get(id)
        if (!task || ['idle', 'needs_user', 'completed', 'closed'].includes(task.status)) {
          sent.delete(id)
        } else if (task.status === 'error' && task.untold.length > 0) sent.set(id, true)
        else if (task.status === 'error' && isCutOff) lookAtSent(task)
      }
    },
  }
}
export type GoOn = ReturnType<typeof createGoOn>
