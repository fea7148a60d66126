import { ApplicationTask, type ApplicationTaskInput } from '@/web/model/task'
import { TaskMessage, type TaskMessageInput } from '@/web/model/task-message'

/** Builders for tests: a case names only what it is about. */
const sentAt = '2026-12-31T08:00:00.000Z'

export const applicationTask = (fields: Partial<ApplicationTaskInput> = {}): ApplicationTask =>
  ApplicationTask.parse({
    id: 'task-1',
    uid: 1,
    status: 'IDLE',
    pendingSubmission: null,
    attention: null,
    createdAt: sentAt,
    updatedAt: sentAt,
    ...fields,
  })

export const attention = (fields: object = {}) => ({
  id: 'a2f8a1e0-0000-4000-8000-000000000000',
  kind: 'action' as const,
  action: '补充信息',
  createdAt: sentAt,
  ...fields,
})

export const confirmation = (fields: object = {}) => ({
  id: 'c2f8a1e0-0000-4000-8000-000000000000',
  summary: '姓名：张三',
  status: 'pending' as const,
  ...fields,
})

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
