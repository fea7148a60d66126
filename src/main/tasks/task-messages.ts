import { randomUUID } from 'node:crypto'
import { clientBriefs } from '@/web/model/agents/message-texts'
import { type Heard, heardIn, ownWordsIn } from '@/web/model/agents/own-words'
import type { DesktopTaskMessage } from '@/web/model/client/desktop-task'
import type { DesktopTask } from './desktop-task'

const KEPT_MESSAGES = 150

/** What the client itself tells an agent: delivered and kept, never shown. */
export const DELEGATED_BRIEF = clientBriefs.delegated
export const DIRECT_BRIEF = clientBriefs.direct
export const MANUAL_DONE_REPLY = '已完成，请检查当前页面后继续。'
const LEGACY_CREATED_NOTE =
  '独立投递 Agent 已创建，使用本次分派的档案；登录、验证码和最终提交由你处理。'

type Message = Readonly<DesktopTaskMessage>

/** The latest ones; a review round of the server stays until a run takes it, however old it is. */
export function keptMessages(messages: readonly Message[]): readonly Message[] {
  const first = messages.length - KEPT_MESSAGES
  if (first <= 0) return messages
  return messages.filter(
    ({ reviewRound, delivery }, at) => at >= first || (reviewRound && delivery === 'queued'),
  )
}

/** Puts a message behind the others, or in the place of the one with its id. */
export function putMessage(task: DesktopTask, message: Message): void {
  const at = task.messages.findLastIndex(({ id }) => id === message.id)
  task.messages = keptMessages(
    at < 0 ? [...task.messages, message] : task.messages.with(at, message),
  )
  task.updatedAt = new Date().toISOString()
}

export function addMessage(
  task: DesktopTask,
  role: Message['role'],
  text: string,
  rest: Partial<Message> = {},
): Message {
  const message = { id: randomUUID(), role, text, time: new Date().toISOString(), ...rest }
  putMessage(task, message)
  return message
}

/** What happens beside the conversation; once is enough. */
export function addNotice(
  task: DesktopTask,
  reason: string,
  status: 'RUNNING' | 'IDLE' = 'RUNNING',
): void {
  if (task.messages.some(({ text }) => text === reason)) return
  const content = { type: 'status', status, reason } as const
  addMessage(task, 'system', reason, { content })
}

export function addBrief(task: DesktopTask, text: string): Message {
  return addMessage(task, 'user', text, { hidden: true, delivery: 'queued' })
}

/** Messages are replaced, never changed: what is unchanged is neither saved nor compared anew. */
export function changeMessages(
  task: DesktopTask,
  chosen: (message: Message) => boolean,
  change: Partial<Message>,
): void {
  if (!task.messages.some(chosen)) return
  task.messages = task.messages.map((message) =>
    chosen(message) ? { ...message, ...change } : message,
  )
}

function isInternal({ role, text }: Message): boolean {
  return (
    text === LEGACY_CREATED_NOTE ||
    (role === 'user' && (text === DELEGATED_BRIEF || text === DIRECT_BRIEF))
  )
}

export function hideInternalMessages(task: DesktopTask): void {
  changeMessages(task, (message) => !message.hidden && isInternal(message), { hidden: true })
}

export function shownMessages(task: DesktopTask): Message[] {
  return task.messages.filter(({ hidden }) => !hidden)
}

/** Drops what waits to start a run and tells so at its messages. */
export function cancelPending(task: DesktopTask): void {
  const dropped = new Set(task.pending.map(({ messageId }) => messageId))
  changeMessages(task, ({ id }) => dropped.has(id), { delivery: 'cancelled' })
  task.pending = []
}

type Told = Pick<DesktopTask, 'messages'>

const saidIn = ({ messages }: Told) =>
  messages
    .filter(({ hidden, reviewRound }) => !hidden && !reviewRound)
    .map(({ role, text, content = { type: 'text', text } }) => ({ role, content }))

/** The user's own words in a task; what others have answered for them comes as a review round. */
export const ownWordsOf = (task: Told): string[] => ownWordsIn(saidIn(task))
export const heardOf = (task: Told): Heard => heardIn(saidIn(task))
