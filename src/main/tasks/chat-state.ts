import { randomUUID } from 'node:crypto'
import type {
  ChatStateInput,
  ShellSnapshot,
  TaskDetail,
  TaskEntry,
} from '@/web/model/desktop-state'
import type { DesktopMessageContent, DesktopTaskMessage } from '@/web/model/desktop-task'
import type { DesktopTask } from './desktop-task'
import { putMessage } from './task-messages'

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

function delegatedBy(task: TaskDetail, { id, kind, originConversationId }: TaskEntry): boolean {
  return (
    kind === 'application' &&
    (originConversationId === task.id || task.delegatedApplicationIds.includes(id))
  )
}

function chatTask(task: TaskDetail, tasks: readonly TaskEntry[]): ChatTask {
  return {
    id: task.id,
    kind: task.kind,
    applicationTasks: tasks
      .filter((entry) => delegatedBy(task, entry))
      .map(({ id, title, status, waitingLabel, attention }) => ({
        id,
        title,
        status,
        waitingLabel,
        attention,
      })),
    status: task.status,
    inFlight: task.inFlight,
    stopping: task.stopping,
    attention: task.attention,
    todo: task.todo,
    submissionConfirmation: task.submissionConfirmation,
    pendingSubmission: task.pendingSubmission,
    messages: task.messages.map((message, at) => messageDto(message, task.id, at)),
    streaming: task.streaming,
  }
}

export function chatState(snapshot: ShellSnapshot): ChatStateInput {
  const { revision, ready, agentError, metadata, task, tasks } = snapshot
  return {
    ready,
    agentError,
    ownerUid: metadata?.account?.uid ?? null,
    task: task && chatTask(task, tasks),
    // What changes each time stands last: what comes before it need not travel again.
    revision,
  }
}
