/** Scrolls a picker's button to the top when the list under it would have no room. */
export function ensureRoomBelow(element: Element | null | undefined) {
  if (!element) return
  const view = window.visualViewport
  const height = view?.height ?? window.innerHeight
  const bottom = (view?.offsetTop ?? 0) + height
  const room = bottom - element.getBoundingClientRect().bottom
  if (room < Math.min(300, height * 0.6))
    element.scrollIntoView({ block: 'start', inline: 'nearest', behavior: 'instant' })
}
