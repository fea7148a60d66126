import { computed, shallowRef } from 'vue'
import type { JobCategoryOption } from '@/web/model/jobs/job-facets'
import { type CategoryPath, openingPath } from './category-tree'

interface Given {
  options: readonly JobCategoryOption[]
  positions: readonly string[]
  earlier: CategoryPath
}

/** Which category and which subcategory show what is below them. */
export function useOpenLevels(given: () => Given) {
  const openCategory = shallowRef('')
  const openSubcategory = shallowRef('')
  /** On a narrow window one level is shown: 0 the categories, 1 the subcategories, 2 the positions. */
  const step = shallowRef(0)

  const category = computed(() => given().options.find(({ value }) => value === openCategory.value))
  const subcategory = computed(() =>
    category.value?.children?.find(({ value }) => value === openSubcategory.value),
  )

  function start() {
    const { options, positions, earlier } = given()
    const path = openingPath(options, positions, earlier)
    openCategory.value = path.category
    openSubcategory.value = path.subcategory
  }
  function enterCategory(value: string) {
    if (value === openCategory.value) return
    const { earlier } = given()
    openCategory.value = value
    openSubcategory.value = value === earlier.category ? earlier.subcategory : ''
  }

  return {
    category,
    subcategory,
    step,
    start,
    enterCategory,
    enterSubcategory: (value: string) => void (openSubcategory.value = value),
    /** Shows what is below the open category, or below its open subcategory, if there is anything. */
    goOn() {
      const below = [category.value, subcategory.value][step.value]
      if (below?.children?.length) step.value += 1
    },
    goBack: () => void (step.value = Math.max(0, step.value - 1)),
  }
}
