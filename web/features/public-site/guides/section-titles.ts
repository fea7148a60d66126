import { guidePages } from '@/web/core/site/public-pages'
import type { SectionTitles } from '@/web/features/public-site/guides'

const files = import.meta.glob<readonly string[]>('../texts/*.ts', {
  query: '?titles',
  import: 'default',
  eager: true,
})

/** What the search looks through, without the texts themselves. */
export const sectionTitles: SectionTitles = Object.fromEntries(
  guidePages.map(({ path }) => [path, files[`../texts/${path.split('/').at(-1)}.ts`] ?? []]),
)
