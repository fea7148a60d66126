import type { Server, ServerCopies } from '@/src/main/account'
import type { RunWitnesses } from '@/src/main/runs'
import {
  addMessage,
  type ClientState,
  completeTask,
  declineCard,
  type DesktopTask,
  finishedTask,
  ownsTask,
  tabUrl,
  taskTab,
} from '@/src/main/tasks'
import { decisionText } from '@/web/model/agents/user-acts'
import type { SubmissionConfirmation } from '@/web/model/applications/task'

export interface ConfirmationParts {
  state: ClientState
  server: Pick<Server, 'request'>
  copies: Pick<ServerCopies, 'report'>
  drainQueue: () => void
  publish: () => void
  track: (event: string, details: object) => void
  witnesses: Pick<RunWitnesses, 'recorder'>
  /** Learns where the user was while the page was theirs. */
  logins?: { userWasHere(task: DesktopTask, url: string): void }
}

const NOT_RECEIVED =
  '官网没有收到申请。请重新填写，再用 request_submission_confirmation 请用户核对。'

/** Takes the user's answer to a confirmation card to the agent that asked. */
export function createRespondConfirmation(
  parts: ConfirmationParts,
  recordSucceeded: (task: DesktopTask, submittedUrl: string, note: string) => Promise<void>,
) {
  const { state, copies } = parts

  function findCard(taskId: string, id: string) {
    const task = state.tasks.get(taskId)
    if (task?.kind !== 'application' || !ownsTask(state, task)) throw new Error('投递任务不存在')
    if (task.epoch !== null || task.pending.length > 0 || task.stopping) {
      throw new Error('请等待助手停止后再确认')
    }
    const card = task.submissionConfirmation
    if (card?.id !== id || card.status !== 'pending' || finishedTask(task)) {
      throw new Error('确认卡片已失效，请使用最新的卡片')
    }
    return { task, card }
  }

  async function tellServer(task: DesktopTask, card: SubmissionConfirmation, approved: boolean) {
    const { id, operation } = card
    if (approved && operation === 'received') {
      await recordSucceeded(task, tabUrl(state, task), decisionText(operation, true))
      return
    }
    if (approved && (operation ?? 'submit') === 'submit') {
      await parts.server.request(`/desktop-agent/applications/${task.id}/review/confirmed`, {
        body: {},
      })
    }
    if (approved || !task.serverTask) return
    const isAsked = task.todo?.id === id
    await copies.report(task, { submissionConfirmation: null, ...(isAsked && { attention: null }) })
  }

  function approve(task: DesktopTask, card: SubmissionConfirmation): void {
    const { profile, profileId } = task
    parts.logins?.userWasHere(task, tabUrl(state, task))
    task.submissionConfirmation = { ...card, status: 'approved' }
    const confirmation = { id: card.id, approved: true }
    const input = { messageId: null, profile, profileId, text: '', confirmation }
    task.pending = [...task.pending, input]
    parts.drainQueue()
  }

  /** Nobody but the user can tell whether the site has it. */
  function settleSending(task: DesktopTask, card: SubmissionConfirmation, isThere: boolean): void {
    if (isThere) {
      completeTask(task, tabUrl(state, task))
      void parts.witnesses.recorder?.finish(task)
      return
    }
    declineCard(task, card.id)
    const tab = taskTab(state, task)
    // A page that has failed since would, opened as it was, send the same form again.
    if (tab?.error) void tab.view.page.load(tab.url).catch(() => {})
    const { profile, profileId } = task
    task.pending = [...task.pending, { messageId: null, profile, profileId, text: NOT_RECEIVED }]
    parts.drainQueue()
  }

  return async function respondConfirmation(
    taskId: string,
    id: string,
    approved: boolean,
  ): Promise<void> {
    const asked = findCard(taskId, id)
    await tellServer(asked.task, asked.card, approved)
    // Of two clicks only one counts, and the agent may have gone on meanwhile.
    const { task, card } = findCard(taskId, id)
    const operation = card.operation ?? 'submit'
    const text = decisionText(operation, approved)
    addMessage(task, 'system', text, { content: { type: 'status', status: 'IDLE', reason: text } })
    parts.track('desktop_confirmation_response', { taskId, approved, operation })
    if (operation === 'received') settleSending(task, card, approved)
    else if (approved) approve(task, card)
    else declineCard(task, id)
    parts.publish()
  }
}
