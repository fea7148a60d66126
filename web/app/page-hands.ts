/** Milliseconds in which a click, or the next letter, may follow. */
const PAUSE = 100

/**
 * Tells when the hands are off a page. A press, a word or a selection that is half done would be lost
 * if another page took its place; `isAwaited` says that somebody waits for it.
 */
export function followHands(isAwaited: () => boolean, signal: AbortSignal) {
  let isPressing = false
  let isComposing = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let goOn = () => {}

  function check(): void {
    const isSelecting = document.getSelection()?.isCollapsed === false
    if (isAwaited() || (!isPressing && !isComposing && !isSelecting)) goOn()
  }
  function press(): void {
    clearTimeout(timer)
    timer = undefined
    isPressing = true
  }
  function release(): void {
    timer ??= setTimeout(() => {
      timer = undefined
      isPressing = false
      check()
    }, PAUSE)
  }

  const on = <Name extends keyof DocumentEventMap>(
    names: readonly Name[],
    take: (event: DocumentEventMap[Name]) => void,
  ) => names.forEach((name) => document.addEventListener(name, take, { capture: true, signal }))
  on(['pointerdown', 'keydown'], press)
  on(['pointerup', 'pointercancel', 'keyup', 'change'], release)
  // Scroll bars and lists of the browser's own keep the end of a press to themselves.
  on(['pointermove'], ({ buttons }) => buttons === 0 && isPressing && release())
  window.addEventListener('blur', release, { signal })
  on(['compositionstart'], () => (isComposing = true))
  on(['compositionend'], () => {
    isComposing = false
    release()
  })
  on(['selectionchange'], check)

  const atRest = () =>
    new Promise<void>((resolve) => {
      goOn = resolve
      check()
    })
  return { atRest, check }
}
