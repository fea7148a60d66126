import { onMounted, onScopeDispose, type Ref } from 'vue'

const SEEN_MS = 1000

/** Calls once, when half of an element has been in sight for a second on a page that is shown. */
export function useSeen(element: Readonly<Ref<HTMLElement | null>>, seen: () => void): void {
  let isVisible = false
  let isDone = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let observer: IntersectionObserver | undefined

  const isSeen = () => !isDone && isVisible && !document.hidden
  function wait(): void {
    clearTimeout(timer)
    if (!isSeen()) return
    timer = setTimeout(() => {
      if (!isSeen()) return
      isDone = true
      seen()
    }, SEEN_MS)
  }

  onMounted(() => {
    if (!element.value || typeof IntersectionObserver === 'undefined') return
    observer = new IntersectionObserver(
      (reports) => {
        isVisible = reports.some((one) => one.isIntersecting && one.intersectionRatio >= 0.5)
        wait()
      },
      { threshold: 0.5 },
    )
    observer.observe(element.value)
    document.addEventListener('visibilitychange', wait)
  })
  onScopeDispose(() => {
    observer?.disconnect()
    clearTimeout(timer)
    globalThis.document?.removeEventListener('visibilitychange', wait)
  })
}
