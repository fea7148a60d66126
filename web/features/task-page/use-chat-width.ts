import { useElementSize, useLocalStorage } from '@vueuse/core'
import { computed, type Ref, ref } from 'vue'

const LEAST_CHAT = 320
const LEAST_BROWSER = 400
const STEP = 16
const LONG_STEP = 64

/** The narrowest room in which both are of use. */
export const LEAST_ROOM = LEAST_CHAT + LEAST_BROWSER

export const clampChatWidth = (width: number, room: number): number =>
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
  const isDragged = ref(false)
  const choose = (wanted: number) => {
    if (room.value > 0) chosen.value = clampChatWidth(wanted, room.value)
  }
  const reset = () => void (chosen.value = null)

  return {
    width,
    room,
    isDragged,
    reset,
    press(event: PointerEvent): void {
      if (event.button !== 0 || !(event.currentTarget instanceof HTMLElement)) return
      event.currentTarget.setPointerCapture(event.pointerId)
      isDragged.value = true
    },
    drag(event: PointerEvent): void {
      const left = workspace.value?.getBoundingClientRect().left ?? 0
      if (isDragged.value) choose(event.clientX - left)
    },
    release: () => void (isDragged.value = false),
    step(event: KeyboardEvent): void {
      const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
      if (direction) choose(width.value + direction * (event.shiftKey ? LONG_STEP : STEP))
      else if (event.key === 'Home') reset()
      else return
      event.preventDefault()
    },
  }
}
