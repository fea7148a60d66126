import { onBeforeUnmount, onMounted, type Ref, shallowRef, watch } from 'vue'

/** A row counts as seen this many pixels before it comes into view. */
const AHEAD = 1200

function scrollingAncestor(element: Element | null): Element | null {
  for (let parent = element?.parentElement; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent
  }
  return null
}

/**
 * The ids of a long list's rows that have come near the visible part. The rows are the children of
 * `list`, each with its id in `data-replay-block-id`.
 */
export function useSeenRows(
  list: Readonly<Ref<HTMLElement | null>>,
  rows: () => readonly unknown[],
): Readonly<Ref<ReadonlySet<string>>> {
  const seen = shallowRef<ReadonlySet<string>>(new Set())
  const watched = new WeakSet<Element>()
  let observer: IntersectionObserver | null = null

  function watchNewRows() {
    for (const row of list.value?.children ?? []) {
      if (watched.has(row)) continue
      watched.add(row)
      observer?.observe(row)
    }
  }

  function note(entries: IntersectionObserverEntry[]) {
    const near = entries.filter(({ isIntersecting }) => isIntersecting).map(({ target }) => target)
    if (near.length === 0) return
    for (const row of near) observer?.unobserve(row)
    const ids = near.map((row) => (row as HTMLElement).dataset['replayBlockId'] ?? '')
    seen.value = new Set([...seen.value, ...ids])
  }

  onMounted(() => {
    const root = scrollingAncestor(list.value)
    observer = new IntersectionObserver(note, { root, rootMargin: `${AHEAD}px 0px` })
    watchNewRows()
  })
  watch(rows, watchNewRows, { flush: 'post' })
  onBeforeUnmount(() => observer?.disconnect())
  return seen
}
