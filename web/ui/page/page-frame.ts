import { inject, type InjectionKey, provide, type Ref, ref } from 'vue'

interface PageFrame {
  /** What the page on show calls itself. */
  pageTitle: Ref<string | undefined>
  /** The bar over the page shows that title, so that the page itself need not. */
  isTitleInBar: Ref<boolean>
}

const key: InjectionKey<PageFrame> = Symbol('page-frame')

export function providePageFrame(): void {
  provide(key, { pageTitle: ref(), isTitleInBar: ref(false) })
}

/** Public pages stand alone: they have no bar to share a title with. */
export const usePageFrame = (): PageFrame | null => inject(key, null)
