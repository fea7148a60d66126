import type { Layout } from './engine-nodes'
import { type Torn, findListItemBreaks, findOrphanedHeadings } from './layout-checks'
import { regionOf } from './node-key'

/** What must start a new page so that no page break tears it apart. */
export class PageBreaks {
  #listItems: Torn<number>[] = []
  #sections: Torn<string>[] = []

  get breakBeforeListItems(): ReadonlySet<number> {
    return new Set(this.#listItems.map(({ key }) => key))
  }

  get breakBeforeSections(): ReadonlySet<string> {
    return new Set(this.#sections.map(({ key }) => key))
  }

  /**
   * Adds what this layout tears, and says whether that is anything new. A new break moves all that
   * follows: only the first torn place of each column on the first such page is mended, and breaks
   * that were made for what comes after it are forgotten, or they would leave pages half empty.
   */
  mend(layout: Layout): boolean {
    const listItems = newOnes(findListItemBreaks(layout), this.breakBeforeListItems)
    const sections = newOnes(findOrphanedHeadings(layout), this.breakBeforeSections)
    const first = Math.min(...[...listItems, ...sections].map(({ page }) => page))
    const mended = new Set<string>()
    const isFirst = ({ page, within }: Torn<unknown>) => {
      const region = regionOf(within)
      if (page !== first || mended.has(region)) return false
      mended.add(region)
      return true
    }
    const newSections = sections.filter(isFirst)
    const newListItems = listItems.filter(isFirst)
    const stands = ({ page, within }: Torn<unknown>) =>
      page < first || (page === first && !mended.has(regionOf(within)))
    this.#sections = [...this.#sections.filter(stands), ...newSections]
    this.#listItems = [...this.#listItems.filter(stands), ...newListItems]
    return mended.size > 0
  }

  /** Sections that the engine could place nowhere. */
  startPageWith(sections: readonly string[]): boolean {
    const brokenBefore = this.breakBeforeSections
    const added = sections.filter((key) => !brokenBefore.has(key))
    this.#sections.push(...added.map((key) => ({ key, page: 0, within: key })))
    return added.length > 0
  }
}

const newOnes = <Key>(found: readonly Torn<Key>[], known: ReadonlySet<Key>) =>
  found.filter(({ key }) => !known.has(key))
