/** The one keyboard focus of the window, which its frames share. */
export default function shareKeyboard({ frames }) {
  /** @type {Element | null} */
  let owner = null
  let isLent = false
  let isMovingFocus = false
  let pressed = { frame: null, at: -Infinity }
  /** The page that had the keyboard last. */
  let lastPage = null

  /**
   * A frame is focused through its window: focused as an element, it would stay this document's active
   * one when the user clicks into another frame.
   */
  function moveFocus(element) {
    isMovingFocus = true
    const { activeElement } = document
    if (activeElement instanceof HTMLElement) activeElement.blur()
    if (isFrame(element)) {
      lastPage = element
      element.contentWindow?.focus()
    } else element?.focus()
    isMovingFocus = false
  }

  const isFrame = (element) => element?.localName === 'controlledframe'

  /** Part of the window itself, such as a menu's entry. */
  const isOwn = (element) => element && element !== document.body && !isFrame(element)

  const isHidden = (element) => element.tabIndex < 0 && [...frames.values()].includes(element)

  const isInPlaceOf = (gone) => (frame) =>
    ['left', 'top', 'width', 'height'].every((side) => frame.style[side] === gone?.style[side])

  /**
   * Who has the keyboard when nobody else may: the open question, the page that has come in the place of
   * the one that had it, or the lowest page in sight.
   */
  function findTaker(question, holder) {
    const shown = [...frames.values()].filter((frame) => !isHidden(frame))
    const heir = shown.find(isInPlaceOf([holder, document.activeElement, lastPage].find(isFrame)))
    const [lowest] = shown.toSorted((one, other) => one.style.zIndex - other.style.zIndex)
    return question ?? heir ?? lowest
  }

  function giveKeyboard(element) {
    const question = [...document.querySelectorAll('.modal')].at(-1)
    const mayHave =
      element?.isConnected &&
      element !== document.body &&
      !isHidden(element) &&
      (!question || question.contains(element))
    moveFocus(mayHave ? element : findTaker(question, element))
  }

  /** What a page that nobody sees would do with a key, nobody could know. */
  function keepKeyboardInSight() {
    const { activeElement, body } = document
    const isLost = !activeElement || activeElement === body || isHidden(activeElement)
    if (isLost && !isLent) giveKeyboard(null)
  }

  /** Keys reach only the focused frame, so whoever drives another one borrows the focus. */
  function borrowKeyboard(id, needsFocus) {
    // Just after a click the browser may still report the focus of the moment before.
    const isPressed = performance.now() - pressed.at < 500 && !isHidden(pressed.frame)
    owner = isPressed ? pressed.frame : document.activeElement
    isLent = true
    if (needsFocus && owner !== frames.get(id)) moveFocus(frames.get(id))
  }

  function returnKeyboard(id) {
    isLent = false
    // A menu or a question that has been opened meanwhile keeps it.
    if (isOwn(document.activeElement)) owner = document.activeElement
    if (owner !== frames.get(id) || isHidden(owner)) giveKeyboard(owner)
  }

  /** The user has clicked there, perhaps at a moment when an agent's page had the keyboard. */
  function keepKeyboard(id) {
    const frame = frames.get(id)
    if (!frame || isHidden(frame)) return
    pressed = { frame, at: performance.now() }
    owner = lastPage = frame
    const { question } = frame
    if (isLent || question?.contains(document.activeElement)) return
    // Nobody presses on a page that asks something: this is the press that it asks after.
    if (question) giveKeyboard(question.querySelector('[role=alertdialog]'))
    else if (document.activeElement !== frame) giveKeyboard(frame)
  }

  /** Who gets the keyboard back: a press on the window itself takes it from a page before anybody asks. */
  function keyboardHolder() {
    const { activeElement, body } = document
    if (isLent) return owner
    return activeElement === body ? lastPage : activeElement
  }

  function focusedFrame() {
    return [...frames].find(([, frame]) => frame.contains(document.activeElement))?.[0] ?? null
  }

  return {
    giveKeyboard,
    keepKeyboardInSight,
    borrowKeyboard,
    returnKeyboard,
    keepKeyboard,
    keyboardHolder,
    focusedFrame,
    isMovingFocus: () => isMovingFocus,
  }
}
