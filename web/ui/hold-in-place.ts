import { nextTick } from 'vue'

const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowY)

/** What its user points at, works in or, else, looks at. */
function placeInUse(): Element | undefined {
  const inPage = [...document.querySelectorAll('main *')]
  const pointed = inPage.findLast((element) => element.matches(':hover'))
  const focused = inPage.find((element) => element === document.activeElement)
  return pointed ?? focused ?? inPage.findLast(isInMiddle)
}

/** Also beneath a dialog, where a point of the window leads to nothing else. */
function isInMiddle(element: Element): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const [x, y] = [innerWidth / 2, innerHeight / 2]
  return left <= x && x < right && top <= y && y < bottom
}

/** Lets a page that is too short scroll on, until it stands at its top again; the page draws the room. */
function giveRoom(page: HTMLElement, missing: number): void {
  const end = page.scrollTop + missing + page.clientHeight
  page.style.setProperty('--room-to-scroll', `${end - 1}px`)
  page.scrollTop += missing
  const takeBack = () => {
    if (page.scrollTop >= 1) return
    page.style.removeProperty('--room-to-scroll')
    page.removeEventListener('scroll', takeBack)
  }
  page.addEventListener('scroll', takeBack)
  // One that draws none stands there still.
  takeBack()
}

/**
 * Call it before something comes or goes above the page: the lists and pages below scroll along, so
 * that nobody presses what has just slid under the pointer. What it would then cover moves, though.
 */
export async function holdInPlace(): Promise<void> {
  const place = placeInUse()
  const { top, height } = place?.getBoundingClientRect() ?? new DOMRect()
  await nextTick()
  const moved = () => (place?.isConnected ? place.getBoundingClientRect().top - top : 0)
  const staysSeenIn = (around: Element) => top + height / 2 > around.getBoundingClientRect().top
  let page: HTMLElement | undefined
  for (let around = place?.parentElement; around; around = around.parentElement) {
    if (Math.abs(moved()) < 1) return
    if (!scrolls(around) || !staysSeenIn(around)) continue
    around.scrollTop += moved()
    page = around
  }
  if (page && moved() >= 1) giveRoom(page, moved())
}
