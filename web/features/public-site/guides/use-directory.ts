import { computed } from 'vue'
import { type LocationQueryValue, useRouter } from 'vue-router'
import {
  guideArticlePages,
  guideCategories,
  type SectionTitles,
  searchGuides,
} from '@/web/features/public-site/guides'
import { useVisitor } from '@/web/features/public-site/use-visitor'

const PAGE_SIZE = 6

type QueryValue = LocationQueryValue | LocationQueryValue[] | undefined
const single = (value: QueryValue) => (typeof value === 'string' ? value : '')

/** The directory as its address describes it; every choice is a navigation. */
export function useDirectory(titles: SectionTitles) {
  const { query: asked } = useVisitor()
  const router = useRouter()

  const category = computed(() =>
    guideCategories.find(({ id }) => id === single(asked.value['category'])),
  )
  const words = computed(() => single(asked.value['q']))
  const sort = computed(() => (asked.value['sort'] === 'updated' ? 'updated' : 'recommended'))

  const results = computed(() =>
    searchGuides({ category: category.value?.id, query: words.value, sort: sort.value }, titles),
  )
  const pageCount = computed(() => Math.max(1, Math.ceil(results.value.length / PAGE_SIZE)))
  const pageNumber = computed(() => {
    const wanted = Math.floor(Number(single(asked.value['page']) || 1))
    return Math.min(pageCount.value, wanted >= 1 ? wanted : 1)
  })
  const shown = computed(() => {
    const start = (pageNumber.value - 1) * PAGE_SIZE
    return results.value.slice(start, start + PAGE_SIZE)
  })
  const isOverview = computed(() => !category.value && !words.value)

  /** Where a choice leads: the rest of the view stays, the page number goes. */
  function locate(change: Record<string, string>) {
    const view = {
      category: category.value?.id ?? '',
      q: words.value,
      sort: sort.value === 'updated' ? 'updated' : '',
      ...change,
    }
    const query = Object.fromEntries(Object.entries(view).filter(([, value]) => value))
    return { path: '/guides', query, hash: '#articles' }
  }
  const go = (change: Record<string, string>) => router.push(locate(change))

  return {
    category,
    words,
    sort,
    results,
    pageCount,
    pageNumber,
    shown,
    isOverview,
    locate,
    go,
    total: guideArticlePages.length,
  }
}
