/** The one keyboard focus of the window, which its frames share. */
export default function shareKeyboard({ frames }) {
  let owner = null
  let isMovingFocus = false

  const moveFocus = (move) => {
    isMovingFocus = true
    move()
    isMovingFocus = false
  }

  /** Keys reach only the focused frame, so whoever drives another one borrows the focus. */
  function borrowKeyboard(id, needsFocus) {
    owner = document.activeElement
    if (needsFocus && owner !== frames.get(id)) moveFocus(() => frames.get(id)?.focus())
  }

  /** A click moves the keyboard without this document noticing, so it is handed back in any case. */
  function returnKeyboard(id) {
    if (owner === frames.get(id)) return
    moveFocus(() => {
      document.activeElement?.blur()
      if (owner !== document.body) owner?.focus()
    })
  }

  function focusedFrame() {
    return [...frames].find(([, frame]) => frame === document.activeElement)?.[0] ?? null
  }

  return { borrowKeyboard, returnKeyboard, focusedFrame, isMovingFocus: () => isMovingFocus }
}
