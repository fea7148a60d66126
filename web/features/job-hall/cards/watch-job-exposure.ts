const LEAST_PART = 0.2
const LEAST_TIME = 500

/** Calls back once the element has been seen for a moment; gives what ends the watch. */
export function watchJobExposure(element: Element, callback: () => void): () => void {
  let isInView = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const isSeen = () => isInView && document.visibilityState === 'visible'
  function follow(): void {
    clearTimeout(timer)
    if (isSeen()) timer = setTimeout(finish, LEAST_TIME)
  }
  function finish(): void {
    stop()
    callback()
  }
  const observer = new IntersectionObserver(
    (entries) => {
      const last = entries.at(-1)
      isInView = Boolean(last?.isIntersecting && last.intersectionRatio >= LEAST_PART)
      follow()
    },
    { threshold: LEAST_PART },
  )
  function stop(): void {
    clearTimeout(timer)
    observer.disconnect()
    document.removeEventListener('visibilitychange', follow)
  }

  observer.observe(element)
  document.addEventListener('visibilitychange', follow)
  return stop
}
