import { useElementSize, useLocalStorage } from '@vueuse/core'
import { computed, type Ref } from 'vue'

const LEAST_CHAT = 320
const LEAST_BROWSER = 400

/** The narrowest room in which both are of use. */
export const LEAST_ROOM = LEAST_CHAT + LEAST_BROWSER

const clampChatWidth = (width: number, room: number): number =>
  Math.round(Math.min(Math.max(width, LEAST_CHAT), Math.max(LEAST_CHAT, room - LEAST_BROWSER)))

/** How wide the conversation is beside the browser; the user's own choice is remembered. */
export function useChatWidth(workspace: Readonly<Ref<HTMLElement | null>>) {
  const { width: room } = useElementSize(workspace)
  const chosen = useLocalStorage<number | null>('vandu-task-chat-width', null, {
    serializer: { read: (text) => Number.parseFloat(text) || null, write: String },
  })
  const width = computed(() => {
    const share = Math.min(480, room.value * 0.4)
    return clampChatWidth(chosen.value ?? share, room.value)
  })
  return {
    width,
    room,
    range: computed(
      () => [clampChatWidth(0, room.value), clampChatWidth(room.value, room.value)] as const,
    ),
    choose(wanted: number): void {
      if (room.value > 0) chosen.value = clampChatWidth(wanted, room.value)
    },
    reset: () => void (chosen.value = null),
  }
}
