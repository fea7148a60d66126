import { randomUUID } from 'node:crypto'
import type { ChatStateInput } from '@/web/model/client/desktop-state'
import type { DesktopMessageContent, DesktopTaskMessage } from '@/web/model/client/desktop-task'
import {
  type ClientState,
  currentTask,
  ownsTask,
  signedInUid,
  tabsOf,
  tabUrl,
} from './client-state'
import type { DesktopTask } from './desktop-task'
import { taskTitle, waitingLabel } from './navigation'
import { putMessage, shownMessages } from './task-messages'

/** A finished item of the conversation, as the agent worker sends it. */
export interface WorkerMessage {
  id: string
  role: DesktopTaskMessage['role']
  content: DesktopMessageContent
  createdAt: string
}

/** A piece of the reply being written, or the end of it. */
export type WorkerDelta =
  | { done: true }
  | { done?: false; attemptId: string; createdAt: string; text: string; reasoning: string }

/** The worker repeats a message under the same id when it has changed during the run. */
export function acceptMessage(task: DesktopTask, message: WorkerMessage): void {
  const { role, content, createdAt } = message
  // The client records the user's words itself.
  if (role === 'user') return
  const earlier = task.messages.find(
    ({ sourceId, epoch }) => sourceId === message.id && epoch === task.epoch,
  )
  const isText = content.type === 'text'
  putMessage(task, {
    ...earlier,
    id: earlier?.id ?? randomUUID(),
    sourceId: message.id,
    epoch: task.epoch,
    role,
    text: isText ? content.text : '',
    content,
    time: createdAt,
  })
  // The finished text comes ahead of the piece that ends its stream.
  if (role === 'assistant' && isText) task.streaming = null
}

export function acceptDelta(task: DesktopTask, delta: WorkerDelta): void {
  if (delta.done) {
    task.streaming = null
    return
  }
  const { attemptId, createdAt, text, reasoning } = delta
  const sofar = task.streaming?.attemptId === attemptId ? task.streaming : null
  task.streaming = {
    attemptId,
    createdAt: sofar?.createdAt ?? createdAt,
    text: (sofar?.text ?? '') + text,
    reasoning: (sofar?.reasoning ?? '') + reasoning,
  }
}

/** Keeps what a run that ends early had already written. */
export function settleStreaming(task: DesktopTask): void {
  const { streaming } = task
  if (streaming && (streaming.text || streaming.reasoning)) {
    const { attemptId, createdAt, text, reasoning } = streaming
    acceptMessage(task, {
      id: `partial:${attemptId}`,
      role: 'assistant',
      content: { type: 'text', text, ...(reasoning && { reasoning }) },
      createdAt,
    })
  }
  task.streaming = null
}

function contentOf({ content, role, text }: Readonly<DesktopTaskMessage>): DesktopMessageContent {
  if (content) return content
  return role === 'system'
    ? { type: 'status', status: 'IDLE', reason: text }
    : { type: 'text', text }
}

type ChatTask = NonNullable<ChatStateInput['task']>

/** In the form of the server's messages, so that one view shows both. */
export function messageDto(
  message: Readonly<DesktopTaskMessage>,
  taskId: string,
  seq: number,
): ChatTask['messages'][number] {
  const { id, role, delivery = 'consumed', time } = message
  const content = contentOf(message)
  const shown =
    role === 'user' && content.type === 'text'
      ? { ...content, delivery: delivery === 'cancelled' ? ('failed' as const) : delivery }
      : content
  return { id, taskId, role, type: content.type, content: shown, turn: 1, seq, createdAt: time }
}

function delegatedBy(task: DesktopTask, { id, kind, originConversationId }: DesktopTask): boolean {
  return (
    kind === 'application' &&
    (originConversationId === task.id || task.delegatedApplicationIds.includes(id))
  )
}

const IS_SENT =
  '你在网页上点了提交，助手在等网站的结果，请不要再点一次。网页还要你确认或者填验证码时，请先完成。'

/** Who has pressed the last button isn't asked for it once more before anybody has seen what came of it. */
function askedOf(state: ClientState, task: DesktopTask) {
  const { attention, todo, submissionConfirmation, pendingSubmission } = task
  const isSent = tabsOf(state, task.id).some((tab) => tab.isSent)
  return isSent && (submissionConfirmation ?? pendingSubmission)
    ? { attention: IS_SENT, todo: null, submissionConfirmation: null, pendingSubmission: null }
    : { attention, todo, submissionConfirmation, pendingSubmission }
}

function chatTask(state: ClientState, task: DesktopTask): ChatTask {
  return {
    id: task.id,
    kind: task.kind,
    applicationTasks: [...state.tasks.values()]
      .filter((other) => ownsTask(state, other) && delegatedBy(task, other))
      .map((application) => ({
        id: application.id,
        title: taskTitle(application, tabUrl(state, application)),
        status: application.status,
        waitingLabel: waitingLabel(application.waitingReason),
        attention: application.attention,
      })),
    status: task.status,
    inFlight: task.epoch !== null,
    stopping: task.stopping,
    ...askedOf(state, task),
    messages: shownMessages(task).map((message, at) => messageDto(message, task.id, at)),
    streaming: task.streaming,
  }
}

export function chatState(state: ClientState): Omit<ChatStateInput, 'revision'> {
  const { ready, agentError } = state.agent
  const task = currentTask(state)
  return {
    ready,
    agentError,
    ownerUid: signedInUid(state),
    task: task ? chatTask(state, task) : null,
  }
}
