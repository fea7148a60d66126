import { inject, type InjectionKey, onBeforeUnmount, onMounted, provide, ref, type Ref } from 'vue'

type Watch = (element: Element, onNear: () => void) => () => void

const key: InjectionKey<Watch> = Symbol('near view')

/** Blocks are drawn this many pixels before they come into view. */
const AHEAD = 1200

function scrollingAncestor(element: Element | null): Element | null {
  for (let parent = element?.parentElement; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent
  }
  return null
}

/** Lets the blocks of a long list learn when they come near the visible part. */
export function provideNearView(list: Readonly<Ref<HTMLElement | null>>): void {
  const waiting = new Map<Element, () => void>()
  let observer: IntersectionObserver | null = null

  provide(key, (element, onNear) => {
    waiting.set(element, onNear)
    observer?.observe(element)
    return () => {
      waiting.delete(element)
      observer?.unobserve(element)
    }
  })
  // The blocks are mounted before the list: they wait until its surroundings are known.
  onMounted(() => {
    observer = new IntersectionObserver(
      (entries) => {
        for (const { isIntersecting, target } of entries)
          if (isIntersecting) waiting.get(target)?.()
      },
      { root: scrollingAncestor(list.value), rootMargin: `${AHEAD}px 0px` },
    )
    for (const element of waiting.keys()) observer.observe(element)
  })
  onBeforeUnmount(() => observer?.disconnect())
}

/** True from the moment the element first came near the visible part. */
export function useWasNear(element: Readonly<Ref<Element | null>>): Ref<boolean> {
  const near = ref(false)
  const watchNear = inject(key)
  let stop: (() => void) | undefined
  onMounted(() => {
    if (!element.value || !watchNear) return
    stop = watchNear(element.value, () => {
      near.value = true
      stop?.()
    })
  })
  onBeforeUnmount(() => stop?.())
  return near
}
