import { type LaidOutBox, type LaidOutPage, type Layout, LIST_ROLES } from './engine-nodes'
import { enclosingParts, parseSemanticNodeKey } from './node-key'
import { boxesOf, buildPageMap, isUnplaced, markedKey, readMark } from './page-map'

/** Something that a page break tears from its beginning. */
export interface Torn<Key> {
  key: Key
  /** Where the beginning stands, from 0. */
  page: number
  /** The résumé node around it. */
  within: string
}

/** Beginnings and rests, and the first page on which each appears. */
class Spread<Key> {
  readonly #heads = new Map<Key, Torn<Key>>()
  readonly #rests = new Map<Key, number>()

  note(key: Key, isHead: boolean, page: number, within: string) {
    if (!isHead && !this.#rests.has(key)) this.#rests.set(key, page)
    if (isHead && !this.#heads.has(key)) this.#heads.set(key, { key, page, within })
  }

  torn(): Torn<Key>[] {
    return [...this.#heads.values()].filter(
      ({ key, page }) => (this.#rests.get(key) ?? page) > page,
    )
  }
}

/** List items whose marker stands at the foot of one page and whose text begins on the next. */
export function findListItemBreaks({ pages }: Layout): Torn<number>[] {
  const items = new Spread<number>()
  for (const [index, page] of pages.entries()) {
    for (const { sourceLocation, y } of boxesOf(page)) {
      if (!sourceLocation || isUnplaced(y)) continue
      const { file, column, line } = sourceLocation
      if (column === LIST_ROLES.marker || column === LIST_ROLES.content) {
        const within = readMark(file)?.key ?? ''
        items.note(line - 1, column === LIST_ROLES.marker, index, within)
      }
    }
  }
  return items.torn()
}

const ITEM_TITLE = /\/field-(name|title|school|company|organization|language|network)(\/|$)/

/**
 * Sections and entries whose heading stands alone at the foot of a page. An entry begins with its
 * title and all that stands beside it: place and date don't keep a title company. The first entry of
 * a section moves with the section's heading.
 */
export function findOrphanedHeadings({ pages }: Layout): Torn<string>[] {
  const parts = new Spread<string>()
  const begun = new Set<string>()
  const openings = new Map<string, Torn<string>>()
  for (const [index, page] of pages.entries()) {
    const lines = printedLines(page)
    const titles = new Map<string, number>()
    for (const { item, isTitle, middle } of lines) {
      if (item && !begun.has(item) && (isTitle || !titles.has(item))) titles.set(item, middle)
    }
    const headings = new Set<string>()
    for (const { key, section, item, middle } of lines) {
      const isHeading = key.includes('/section-heading')
      if (section) parts.note(section, isHeading, index, section)
      if (section && isHeading) headings.add(section)
      if (item) parts.note(item, middle < (titles.get(item) ?? 0) + 1, index, item)
    }
    for (const item of titles.keys()) {
      begun.add(item)
      const { section = '' } = enclosingParts(item)
      if (headings.delete(section))
        openings.set(item, { key: section, page: index, within: section })
    }
  }
  return parts.torn().map((part) => openings.get(part.key) ?? part)
}

function printedLines(page: LaidOutPage) {
  const lines: ReturnType<typeof lineOf>[] = []
  const read = (box: LaidOutBox, inherited: string | undefined) => {
    const file = box.sourceLocation?.file ?? inherited
    const key = isPrintedLine(box, page.height) ? readMark(file)?.key : undefined
    if (key) lines.push(lineOf(key, box))
    for (const child of box.children) read(child, file)
  }
  for (const box of page.elements) read(box, undefined)
  return lines
}

const lineOf = (key: string, { y, height }: LaidOutBox) => ({
  key,
  ...enclosingParts(key),
  isTitle: ITEM_TITLE.test(key),
  middle: y + height / 2,
})

const isPrintedLine = ({ nodeType, textContent, y, height }: LaidOutBox, pageHeight: number) =>
  nodeType === 'TextLine' &&
  Boolean(textContent?.trim()) &&
  height > 0 &&
  !isUnplaced(height) &&
  y >= 0 &&
  y < pageHeight

/** Keys of sections that the engine could place nowhere. */
export function findMisplacedSections(layout: Layout): string[] {
  const placed = new Set(
    buildPageMap(layout)
      .nodes.filter(({ kind }) => kind === 'section')
      .map(({ key }) => key),
  )
  const misplaced = new Set<string>()
  for (const page of layout.pages) {
    for (const box of boxesOf(page)) {
      const mark = markedKey(box)
      if (!mark?.own || placed.has(mark.key) || !isMisplaced(box)) continue
      if (parseSemanticNodeKey(mark.key)?.kind === 'section') misplaced.add(mark.key)
    }
  }
  return [...misplaced]
}

const isMisplaced = ({ y, height }: LaidOutBox) => isUnplaced(y) || isUnplaced(height)

export function hasRenderDefect({ layout }: { layout: Layout }): boolean {
  return layout.pages.some((page) => boxesOf(page).some(isMisplaced))
}

/**
 * Boxes kept whole although no page can hold them: the engine leaves the page before them unfilled
 * and sends what follows to a new one.
 */
export function findOverlongBoxes({ pages }: Layout): number[] {
  const overlong = new Set<number>()
  for (const page of pages) {
    for (const { sourceLocation, height } of boxesOf(page)) {
      if (sourceLocation?.whole !== undefined && height > page.contentHeight) {
        overlong.add(sourceLocation.whole)
      }
    }
  }
  return [...overlong]
}

/** A résumé never leaves with words missing. */
export function assertNoTextLoss(missingFonts: readonly string[], warnings: readonly string[]) {
  if (missingFonts.length > 0) {
    throw lost(`Fonts could not be loaded: ${missingFonts.join(', ')}. Retry the export.`)
  }
  const unprinted = ['was rendered as "?"', 'character(s) of source text did not render']
  if (warnings.some((warning) => unprinted.some((words) => warning.includes(words)))) {
    throw lost(
      'Some PDF text could not be rendered. Choose a font containing these characters, then retry the export.',
    )
  }
}

const lost = (message: string) => new Error(message, { cause: 'pdf-text-loss' })
