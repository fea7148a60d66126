import { useEventListener, useMutationObserver } from '@vueuse/core'
import type { Ref } from 'vue'

/** When what had the keyboard is gone, its place is at the title, not at the window's beginning. */
export function useKeptFocus(title: Readonly<Ref<HTMLElement | null>>): void {
  let last: Node | null = null
  useEventListener(document, 'focusin', ({ target }) => {
    last = target instanceof Node ? target : null
  })
  const look = () => {
    const isLost = last?.isConnected === false && document.activeElement === document.body
    // The keyboard may be in another of the window's pages.
    if (isLost && document.hasFocus()) title.value?.focus()
  }
  useMutationObserver(document.body, look, { childList: true, subtree: true })
}
