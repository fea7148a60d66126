import { ref, shallowRef } from 'vue'
import type { ApplicationTask } from '@/web/model/applications/task'
import type { MessageDelta, TaskMessage } from '@/web/model/applications/task-message'
import { dedupeTaskMessages, mergeStreamDelta, type StreamDraft } from './task-messages'

const LONGEST_CONVERSATION = 2_000

/** The one task whose page is open, with its conversation. */
export function useActiveTask() {
  const activeTaskId = ref<string | null>(null)
  const activeTask = shallowRef<ApplicationTask | null>(null)
  const activeTaskMessages = shallowRef<TaskMessage[]>([])
  const activeTaskDraft = shallowRef<StreamDraft | null>(null)

  const keep = (messages: TaskMessage[]) => {
    activeTaskMessages.value = dedupeTaskMessages(messages).slice(-LONGEST_CONVERSATION)
  }

  return {
    activeTaskId,
    activeTask,
    activeTaskMessages,
    activeTaskDraft,
    setActiveTask: (id: string | null, task: ApplicationTask | null = null): void => {
      if (id !== activeTaskId.value) {
        activeTaskMessages.value = []
        activeTaskDraft.value = null
      }
      activeTaskId.value = id
      activeTask.value = task
    },
    add: (message: TaskMessage): void => {
      if (message.taskId !== activeTaskId.value) return
      keep([...activeTaskMessages.value, message])
      // The finished text takes the place of its draft.
      const isReply = message.role === 'assistant' && message.content.type === 'text'
      if (isReply) activeTaskDraft.value = null
    },
    addDelta: (delta: MessageDelta): void => {
      if (delta.taskId !== activeTaskId.value) return
      activeTaskDraft.value = mergeStreamDelta(activeTaskDraft.value, delta)
    },
    mergeMessages: (id: string, messages: TaskMessage[]): void => {
      if (id === activeTaskId.value) keep([...messages, ...activeTaskMessages.value])
    },
  }
}
