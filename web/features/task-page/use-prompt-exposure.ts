import { useEventListener, useIntersectionObserver } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'

const isInWindow = ({ top, bottom, left, right, width, height }: DOMRect) =>
  width > 0 &&
  height > 0 &&
  bottom > 0 &&
  right > 0 &&
  top < window.innerHeight &&
  left < window.innerWidth

/** Tells once for each to-do that its user has the card about it before their eyes. */
export function usePromptExposure(
  card: Readonly<Ref<HTMLElement | null>>,
  todoId: () => string | undefined,
  exposed: () => void,
): void {
  const isInView = ref(false)
  let toldId: string | undefined

  function check(): void {
    const id = todoId()
    const isSeen = isInView.value && document.visibilityState === 'visible'
    if (
      !isSeen ||
      !card.value ||
      !id ||
      id === toldId ||
      !isInWindow(card.value.getBoundingClientRect())
    )
      return
    toldId = id
    exposed()
  }

  useIntersectionObserver(card, (entries) => {
    if (!entries.some(({ isIntersecting }) => isIntersecting)) return
    isInView.value = true
    check()
  })
  watch(card, () => (isInView.value = false), { flush: 'sync' })
  watch(todoId, check, { flush: 'post' })
  useEventListener(document, 'visibilitychange', check)
}
