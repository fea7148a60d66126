/** Below it a page folds what can wait: the `short:` classes. */
const SHORT = 560

/**
 * Keeps `--app-height` and `--app-top` at what a phone's keyboard and bars leave of the window.
 * Answers how to stop.
 */
export function trackAppViewportHeight(view: Window, root: HTMLElement): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const viewport = view.visualViewport
  const { style } = root

  function measure(): void {
    // A page zoomed in by hand keeps its layout.
    if (viewport && Math.abs(viewport.scale - 1) > 0.01) return
    const height = Math.round(viewport?.height ?? view.innerHeight)
    style.setProperty('--app-height', `${height}px`)
    root.toggleAttribute('data-short', height < SHORT)
    style.setProperty('--app-top', `${Math.round(viewport?.offsetTop ?? 0)}px`)
  }

  measure()
  view.addEventListener('resize', measure, { signal })
  viewport?.addEventListener('resize', measure, { signal })
  viewport?.addEventListener('scroll', measure, { signal })
  return () => {
    listening.abort()
    style.removeProperty('--app-height')
    style.removeProperty('--app-top')
    root.removeAttribute('data-short')
  }
}
