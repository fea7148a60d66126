import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { findPageText, type PublicPageText, rememberPageText } from '@/web/core/site/page-text'
import { findPublicPage, type PublicPage } from '@/web/core/site/public-pages'

const texts = import.meta.glob<{ default: PublicPageText }>('./texts/*.ts')

/** Called before a page is entered, so that it is drawn once and whole. */
export async function loadPageText({ path }: { path: string }): Promise<void> {
  const page = findPublicPage(path)
  if (!page || findPageText(page.path)) return
  const file = await texts[`./texts/${page.path.split('/').at(-1)}.ts`]?.()
  if (file) rememberPageText(page.path, file.default)
}

export type WholePage = PublicPage & PublicPageText

/** The page of the present address, or of a fixed one, with its long text. */
export function usePublicPage(path?: string) {
  const route = useRoute()
  return computed((): WholePage | undefined => {
    const page = findPublicPage(path ?? route.path)
    const text = page && findPageText(page.path)
    return text && { ...page, ...text }
  })
}
