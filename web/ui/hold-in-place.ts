import { nextTick } from 'vue'

const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowY)

/** What its user points at, works in or, else, looks at. */
function placeInUse(): Element | null {
  const { activeElement, body } = document
  const pointed = [...document.querySelectorAll('main :hover')].at(-1)
  const focused = activeElement === body ? null : activeElement
  return pointed ?? focused ?? document.elementFromPoint(innerWidth / 2, innerHeight / 2)
}

/**
 * Call it before something comes or goes above the page: the lists and pages below scroll along, so
 * that nobody presses what has just slid under the pointer.
 */
export async function holdInPlace(): Promise<void> {
  const place = placeInUse()
  const before = place?.getBoundingClientRect().top ?? 0
  await nextTick()
  for (let around = place?.parentElement; around; around = around.parentElement) {
    const moved = place!.getBoundingClientRect().top - before
    if (!place!.isConnected || Math.abs(moved) < 1) return
    if (scrolls(around)) around.scrollTop += moved
  }
}
