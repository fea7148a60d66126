/** The nearest element around this one that scrolls by itself; null when the window does. */
export function findScroller(element: HTMLElement | null | undefined): HTMLElement | null {
  for (let around = element?.parentElement; around; around = around.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around
  }
  return null
}
