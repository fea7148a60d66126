import { useEventListener, useMutationObserver, useResizeObserver } from '@vueuse/core'
import { onScopeDispose, type Ref } from 'vue'

const PAUSE = 16

/**
 * Calls `look` whenever one of the elements may have moved or something may have opened above it,
 * once for a burst of changes. Answers how to ask for a look.
 */
export function usePageMoves(elements: Ref<HTMLElement | null>[], look: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOver = false
  const schedule = () => {
    if (isOver) return
    timer ??= setTimeout(() => {
      timer = undefined
      look()
    }, PAUSE)
  }
  onScopeDispose(() => {
    isOver = true
    clearTimeout(timer)
  })

  useResizeObserver(elements, schedule)
  useMutationObserver(document.body, schedule, {
    subtree: true,
    childList: true,
    attributeFilter: ['data-state', 'hidden', 'style'],
  })
  useEventListener(window, 'resize', schedule)
  useEventListener(document, 'scroll', schedule, { capture: true, passive: true })
  useEventListener(document, ['transitionend', 'animationend'], schedule)
  return schedule
}
