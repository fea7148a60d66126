import type { Layout } from './engine-nodes'
import { type Torn, findListItemBreaks, findOrphanedHeadings } from './layout-checks'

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
   * follows, so only the first torn page is mended, unless this is the last chance, and breaks that
   * were made for what follows it are forgotten: they would leave pages half empty.
   */
  mend(layout: Layout, isLastChance: boolean): boolean {
    const listItems = newOnes(findListItemBreaks(layout), this.breakBeforeListItems)
    const sections = newOnes(findOrphanedHeadings(layout), this.breakBeforeSections)
    const found = [...listItems, ...sections]
    if (found.length === 0) return false
    const first = Math.min(...found.map(({ page }) => page))
    const isNow = ({ page }: { page: number }) => isLastChance || page === first
    const stands = ({ page, within }: { page: number; within: string }) =>
      page < first || (page === first && !sections.some(({ key }) => within.startsWith(`${key}/`)))
    this.#listItems = [...this.#listItems.filter(stands), ...listItems.filter(isNow)]
    this.#sections = [...this.#sections.filter(stands), ...sections.filter(isNow)]
    return true
  }

  /** Sections that the engine could place nowhere. */
  startPageWith(sections: readonly string[]): boolean {
    const known = this.breakBeforeSections
    const added = sections.filter((key) => !known.has(key))
    this.#sections.push(...added.map((key) => ({ key, page: 0, within: key })))
    return added.length > 0
  }
}

const newOnes = <Key>(found: readonly Torn<Key>[], known: ReadonlySet<Key>) =>
  found.filter(({ key }) => !known.has(key))
