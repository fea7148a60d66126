import type { AttentionTodo } from '@/web/model/applications/attention'
import type { PendingSubmission } from '@/web/model/applications/task'
import { settleStreaming } from './chat-state'
import type { DesktopTask, RunProfile } from './desktop-task'
import { addMessage, cancelPending } from './task-messages'
import { hasAsked, waitingReasonOf, waitingText } from './waiting'

// Every change of a task's status, each with all that belongs to it: nobody else writes one.

const change = (task: DesktopTask, fields: Partial<DesktopTask>) => void Object.assign(task, fields)

const NOTHING_WAITS = { attention: null, waitingReason: null } as const
const NOTHING_REGISTERED = {
  ...NOTHING_WAITS,
  todo: null,
  submissionConfirmation: null,
  pendingSubmission: null,
} as const

/** Of an address as it is kept with the task. */
const ADDRESS_LENGTH = 2000

/** Its input waits to start a run; the trace tells what for, and `attention` what may take longer. */
export function queueTask(
  task: DesktopTask,
  trace = task.trace,
  attention: string | null = null,
): void {
  change(task, { status: 'queued', trace, attention })
}

export const NOT_APPROVED = '招聘网页没有打开，助手没能继续。请刷新网页后再确认一次。'
export const PAGE_FAILED = '招聘网页加载失败。请刷新或核对链接，网页打开后助手会自动开始。'

/** What waited to start a run is dropped: it cannot start. */
export function failQueued(task: DesktopTask, reason: string): void {
  cancelPending(task)
  change(task, { status: 'error', trace: '', attention: reason })
  if (!giveCardBack(task)) return
  addMessage(task, 'system', reason, { content: { type: 'status', status: 'IDLE', reason } })
  settleWaiting(task)
}

export function startTurn(task: DesktopTask, epoch: string, runProfile: RunProfile): void {
  change(task, {
    ...NOTHING_WAITS,
    status: 'running',
    epoch,
    runProfile,
    browserMode: 'agent',
    trace: '正在思考',
  })
}

/** The user's answer reached the running turn. */
export function continueTurn(task: DesktopTask): void {
  change(task, NOTHING_WAITS)
}

/** The page is the user's again, whatever the turn came to. */
export function endTurn(task: DesktopTask): void {
  change(task, { streaming: null, trace: '', epoch: null, browserMode: 'human' })
}

function dropCard(task: DesktopTask): void {
  const { submissionConfirmation: card, todo } = task
  change(task, { submissionConfirmation: null, todo: todo?.id === card?.id ? null : todo })
}

/** An approved step is the turn's that it started: when that ends, nobody works on it any more. */
export function settleCard(task: DesktopTask): void {
  if (task.submissionConfirmation?.status === 'approved') dropCard(task)
}

/** Its form is no longer what its user was to approve of. Whether a site has it is another question. */
function outdateCard(task: DesktopTask): void {
  const { status, operation } = task.submissionConfirmation ?? {}
  if (status === 'pending' && operation !== 'received') dropCard(task)
}

/** The agent has left the last step to the user, and with it what a card had asked about. */
export function leaveSubmission(
  task: DesktopTask,
  pendingSubmission: PendingSubmission,
  todo: AttentionTodo,
): void {
  change(task, { pendingSubmission, todo, submissionConfirmation: null })
}

const FORM_LOST = '官网页面重新打开过，填好的内容可能没有保留。'
const LOOKED_AT_AGAIN = `${FORM_LOST}发送「继续」，助手会检查一遍，再请你核对。`
const SENT_PERHAPS = `${FORM_LOST}已经提交过就告诉助手；还没有的话发送「继续」，助手会检查一遍。`

/** The task's page is opened anew: what its user was to look at there may be gone. */
export function loseForm(task: DesktopTask): void {
  const { epoch, submissionConfirmation: card, pendingSubmission: left, todo, form } = task
  if (epoch !== null) return
  outdateCard(task)
  // An empty form would go on its way.
  const isPress = todo?.asks === 'press' && form !== undefined
  if (isPress) change(task, { todo: null })
  if (left) change(task, { pendingSubmission: { ...left, instructions: SENT_PERHAPS } })
  const isWaiting = task.status !== 'needs_user' || settleWaiting(task)
  if (!isWaiting && (card || isPress)) interruptTask(task, LOOKED_AT_AGAIN)
}

/** Hands the task to the user when the agent left something to do. */
export function settleWaiting(task: DesktopTask): boolean {
  const waitingReason = waitingReasonOf(task)
  if (!waitingReason) return false
  const attention = waitingText(task)
  change(task, { status: 'needs_user', waitingReason, attention, browserMode: 'human' })
  return true
}

/** The turn's result when the application did not go in with it. */
export function settleTurn(
  task: DesktopTask,
  { attention, endReason }: { attention?: AttentionTodo | null; endReason: string },
): void {
  settleCard(task)
  if (endReason === 'completed') change(task, { isUnclear: false })
  if (task.kind === 'application') {
    change(task, { todo: attention ?? task.todo })
    const isAsking = hasAsked(task)
    if (isAsking) {
      outdateCard(task)
      settleAnswered(task)
    }
    if (settleWaiting(task)) return
    if (isAsking) {
      change(task, { status: 'needs_user', waitingReason: 'missing_info', attention: null })
      return
    }
  }
  if (endReason === 'completed') change(task, { status: 'idle' })
  else interruptTask(task, `本轮结束原因：${endReason}，请核对页面后继续。`)
}

export function interruptTask(task: DesktopTask, reason: string): void {
  change(task, { status: 'interrupted', waitingReason: null, attention: reason })
}

/** Nothing came of what the user has approved: they may do so again, but for what may be done already. */
function giveCardBack(task: DesktopTask): boolean {
  const { submissionConfirmation: card } = task
  if (card?.status !== 'approved' || card.operation === 'irreversible') return false
  change(task, { submissionConfirmation: { ...card, status: 'pending' } })
  return true
}

/** Ends a turn in an error, with what was written so far kept. */
export function failTurn(task: DesktopTask, reason: string): void {
  settleStreaming(task)
  giveCardBack(task)
  settleAnswered(task)
  // Its user can go on with the task.
  const content = { type: 'status', status: 'IDLE', reason } as const
  addMessage(task, 'system', reason, { content })
  change(task, { status: 'error' })
  if (task.submissionConfirmation) settleWaiting(task)
  endTurn(task)
}

/** The agent was about to look whether the user has done it: cut short, it never says so. */
export function settleAnswered(task: DesktopTask): void {
  settleCard(task)
  if (isAnswered(task)) change(task, { todo: null })
}

function isAnswered({ todo, pendingSubmission, messages, handledAt }: DesktopTask): boolean {
  if (!todo || pendingSubmission) return false
  const asked = Date.parse(todo.createdAt)
  if (Date.parse(handledAt) > asked) return true
  return messages.some(
    ({ role, delivery, time }) =>
      role === 'user' && delivery === 'consumed' && Date.parse(time) > asked,
  )
}

/** The user takes over. Until the worker confirms, the task takes nothing new. */
export function stopTurn(task: DesktopTask): void {
  cancelPending(task)
  settleStreaming(task)
  settleAnswered(task)
  change(task, {
    status: 'stopped',
    stopping: true,
    attention: '已交给你操作。处理完成后发送“继续”，助手会重新观察。',
  })
  endTurn(task)
}

export function confirmStop(task: DesktopTask): void {
  change(task, { stopping: false })
}

/** The user does not want the step that the card asks for. */
export function declineCard(task: DesktopTask, cardId: string): void {
  change(task, {
    ...NOTHING_WAITS,
    status: 'idle',
    submissionConfirmation: null,
    todo: task.todo?.id === cardId ? null : task.todo,
  })
}

/** The application went in. What still waits would start a run and reopen the task. */
export function completeTask(task: DesktopTask, submittedUrl = task.submittedUrl): void {
  cancelPending(task)
  change(task, {
    ...NOTHING_REGISTERED,
    status: 'completed',
    archived: false,
    form: undefined,
    submittedUrl: submittedUrl && submittedUrl.slice(0, ADDRESS_LENGTH),
    updatedAt: new Date().toISOString(),
  })
}

/** The user ended the task; one that went in stays completed. */
export function closeTask(task: DesktopTask, lastUrl: string): void {
  const status = task.status === 'completed' ? 'completed' : 'closed'
  change(task, {
    ...NOTHING_WAITS,
    status,
    archived: task.kind === 'application' && status === 'closed',
    initialUrl: lastUrl,
    form: undefined,
    activeTabId: null,
    streaming: null,
    trace: '',
    updatedAt: new Date().toISOString(),
  })
}
