import { onActivated } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'

type Place = HTMLElement | null | undefined

/**
 * Cards that are not drawn are as high as they were when last seen, which they forget with the page:
 * everything below them would stand elsewhere.
 */
function keepHeights(list: Place): void {
  const items = [...(list?.querySelectorAll<HTMLElement>('[data-drawn-in-sight]') ?? [])]
  const heights = items.map(({ offsetHeight }) => offsetHeight)
  items.forEach((item, place) => {
    item.style.containIntrinsicHeight = `auto ${heights[place]}px`
  })
}

/**
 * Brings a page that was kept alive back to where its user had scrolled, unless `content` has become
 * another one meanwhile.
 */
export function useScrollMemory(places: () => Place[], content: () => unknown): void {
  let remembered: [place: Place, top: number][] = []
  let windowTop = 0
  let known: unknown

  // Once the page is taken away, its parts have forgotten where they were.
  onBeforeRouteLeave(() => {
    places().forEach(keepHeights)
    remembered = places().map((place) => [place, place?.scrollTop ?? 0])
    windowTop = window.scrollY
    known = content()
  })
  onActivated(() => {
    if (content() !== known) return
    // The frame around the page scrolls to the top first, as for any new page.
    requestAnimationFrame(() => {
      for (const [place, top] of remembered) place?.scrollTo({ top, behavior: 'instant' })
      window.scrollTo({ top: windowTop, behavior: 'instant' })
    })
  })
}
