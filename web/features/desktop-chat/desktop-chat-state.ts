import type { StreamDraft } from '@/web/features/tasks'
import { ChatState, type ChatStateInput } from '@/web/model/client/desktop-state'
import type { JsonValue } from '@/web/model/field-types'

export type DesktopChatTask = NonNullable<ChatState['task']>
type Messages = DesktopChatTask['messages']

function isSameJson(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => isSameJson(a[key as keyof typeof a], b[key as keyof typeof b]))
  )
}

/**
 * Every push carries the whole conversation. What has not changed since the last one is neither
 * checked nor drawn again, so that a reply streams into a long conversation as fast as into a new one.
 */
export function createStateReader(): (value: ChatStateInput) => ChatState {
  let known = new Map<string, { raw: JsonValue; message: Messages[number] }>()
  let messages: Messages = []

  return (value) => {
    const raw = value.task?.messages ?? []
    const isKnown = (entry: (typeof raw)[number]) => isSameJson(known.get(entry.id)?.raw, entry)
    const fresh = raw.filter((entry) => !isKnown(entry))
    const task = value.task && { ...value.task, messages: fresh }
    const state = ChatState.parse({ ...value, task })
    if (!state.task) return state

    const added = new Map(state.task.messages.map((message) => [message.id, message]))
    const next = raw.flatMap(({ id }) => added.get(id) ?? known.get(id)?.message ?? [])
    const isSame =
      next.length === messages.length && next.every((message, i) => message === messages[i])
    if (!isSame) {
      messages = next
      known = new Map(next.map((message, i) => [message.id, { raw: raw[i] as JsonValue, message }]))
    }
    return { ...state, task: { ...state.task, messages } }
  }
}

/** The reply being written, as the conversation view takes it. */
export function streamDraftOf(task: DesktopChatTask | null | undefined): StreamDraft | null {
  if (!task?.streaming) return null
  const { createdAt, ...streaming } = task.streaming
  const turn = task.messages.at(-1)?.turn ?? 0
  return { ...streaming, taskId: task.id, turn, step: 0, createdAt: new Date(createdAt) }
}
