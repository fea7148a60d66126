import type { JobCategoryOption } from '@/web/model/jobs/job-facets'

/** The way down to a place in the tree; the levels below it are empty. */
export interface CategoryPath {
  category: string
  subcategory: string
  categoryL3: string
}

export interface CategorySearchHit extends CategoryPath {
  label: string
  /** The labels on the way, such as "技术 / 后端开发". */
  trail: string
  level: '职类' | '细分' | '职位'
  count: number | null
}

type Tree = readonly JobCategoryOption[]

const levels = ['职类', '细分', '职位'] as const
const noPath: CategoryPath = { category: '', subcategory: '', categoryL3: '' }

/** Every node with the nodes above it, in the order in which people read a tree. */
function* walk(
  tree: Tree,
  above: readonly JobCategoryOption[] = [],
): Generator<readonly JobCategoryOption[]> {
  for (const node of tree) {
    const way = [...above, node]
    yield way
    yield* walk(node.children ?? [], way)
  }
}

const pathOf = ([category, subcategory, position]: readonly JobCategoryOption[]): CategoryPath => ({
  category: category?.value ?? '',
  subcategory: subcategory?.value ?? '',
  categoryL3: position?.value ?? '',
})

export const deepestValue = ({ category, subcategory, categoryL3 }: CategoryPath): string =>
  categoryL3 || subcategory || category

export function searchJobCategories(tree: Tree, query: string, limit = 30) {
  const wanted = query.trim().toLocaleLowerCase()
  const hits: CategorySearchHit[] = []
  if (!wanted) return { hits, truncated: false }
  for (const way of walk(tree)) {
    const { value, label, count } = way.at(-1)!
    if (![label, value].some((text) => text.toLocaleLowerCase().includes(wanted))) continue
    if (hits.length === limit) return { hits, truncated: true }
    const trail = way.map((node) => node.label).join(' / ')
    hits.push({ ...pathOf(way), label, trail, level: levels[way.length - 1] ?? '职位', count })
  }
  return { hits, truncated: false }
}

/** Where a value stands. A category is meant before anything below one that has its name. */
export function locateJobCategory(tree: Tree, value: string): CategoryPath {
  const category = tree.find((node) => node.value === value)
  if (category) return pathOf([category])
  for (const way of walk(tree)) if (way.at(-1)!.value === value) return pathOf(way)
  return noPath
}

/** The choice with a value more. The group around it would take in everything beside it, too. */
export function withChoice(tree: Tree, chosen: readonly string[], value: string): string[] {
  const ways = [...walk(tree)].map((way) => way.map((node) => node.value))
  const related = new Set(ways.filter((way) => way.includes(value)).flat())
  return [...chosen.filter((one) => !related.has(one)), value]
}

const split = (values: string) => values.split(',').filter(Boolean)

/** What is chosen: positions, and what an earlier choice of a single way down has left. */
export function shownSelection(positions: readonly string[], earlier: CategoryPath): string[] {
  return [...new Set([...positions, ...split(deepestValue(earlier))])]
}

/** What can be chosen although the tree does not have it. */
export function extraChoices(tree: Tree, values: readonly string[], query: string): string[] {
  const known = new Set([...walk(tree)].map((way) => way.at(-1)!.value))
  const wanted = query.trim()
  return [...new Set(values)].filter((value) => !known.has(value) && value.includes(wanted))
}

/** Which category and subcategory stand open at first. */
export function openingPath(
  tree: Tree,
  [position]: readonly string[],
  earlier: CategoryPath,
): CategoryPath {
  const known = position === undefined ? earlier : locateJobCategory(tree, position)
  const [category = ''] = split(known.category)
  if (tree.some(({ value }) => value === category)) return { ...known, category }
  const [below = ''] = split(known.categoryL3 || known.subcategory)
  const found = below ? locateJobCategory(tree, below) : noPath
  return found.category ? found : { ...noPath, category: tree[0]?.value ?? '' }
}
