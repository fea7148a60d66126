import { computed, type ComputedRef } from 'vue'
import type { StreamDraft } from '@/web/features/tasks'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { buildChatItems, type ChatItem, streamingItem } from './chat-items'

/** The rows of a live conversation. A piece of a reply costs one row, however long the rest is. */
export function useChatItems(
  messages: () => readonly TaskMessage[],
  draft: () => StreamDraft | null | undefined,
): ComputedRef<ChatItem[]> {
  const stored = computed(() => buildChatItems(messages()))
  return computed(() => {
    const last = streamingItem(draft())
    return last ? [...stored.value, last] : stored.value
  })
}
