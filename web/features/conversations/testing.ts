import { TaskMessage, type TaskMessageInput } from '@/web/model/applications/task-message'

/** Builders for tests: a case names only what it is about. */
const sentAt = '2026-12-31T08:00:00.000Z'

let count = 0

type Content = TaskMessageInput['content']

/** A message a second after the one before; its role follows from its content. */
export function message(
  content: Content,
  fields: Partial<Omit<TaskMessageInput, 'content'>> = {},
): TaskMessage {
  const seq = ++count
  const roles = { text: 'assistant', tool_call: 'assistant', tool_result: 'tool' } as const
  const { type } = content
  return TaskMessage.parse({
    id: `m${seq}`,
    taskId: 'task-1',
    turn: 2,
    seq,
    role: type in roles ? roles[type as keyof typeof roles] : 'system',
    type,
    content,
    createdAt: new Date(Date.parse(sentAt) + seq * 1000).toISOString(),
    ...fields,
  })
}

export const userText = (text: string, content: object = {}, fields: object = {}): TaskMessage =>
  message({ type: 'text', text, ...content }, { role: 'user', ...fields })

export const reply = (text: string, content: object = {}, fields: object = {}): TaskMessage =>
  message({ type: 'text', text, ...content }, fields)

export const toolCall = (
  callId: string,
  name: string,
  args: Record<string, unknown> = {},
): TaskMessage => message({ type: 'tool_call', callId, name, arguments: args })

export const toolResult = (callId: string, content: object = {}): TaskMessage =>
  message({ type: 'tool_result', callId, name: '', isError: false, ...content })
