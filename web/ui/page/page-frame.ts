import {
  inject,
  type InjectionKey,
  onScopeDispose,
  provide,
  type Ref,
  ref,
  shallowRef,
  watchEffect,
} from 'vue'

interface PageFrame {
  /** What the page on show calls itself. */
  pageTitle: Ref<string | undefined>
  /** The bar over the page shows that title, so that the page itself need not. */
  isTitleInBar: Ref<boolean>
  /** Where the page takes what would else come above it, and push it down. */
  noticePlace: Ref<HTMLElement | null>
}

const key: InjectionKey<PageFrame> = Symbol('page-frame')

export function providePageFrame(): void {
  provide(key, { pageTitle: ref(), isTitleInBar: ref(false), noticePlace: shallowRef(null) })
}

/** Public pages stand alone: they have no bar to share a title with. */
export const usePageFrame = (): PageFrame | null => inject(key, null)

/** For a page with something that must not move while its user works in it. */
export function offerNoticePlace(place: () => HTMLElement | null | undefined): void {
  const frame = usePageFrame()
  if (!frame) return
  watchEffect(() => (frame.noticePlace.value = place() ?? null), { flush: 'post' })
  onScopeDispose(() => (frame.noticePlace.value = null))
}
