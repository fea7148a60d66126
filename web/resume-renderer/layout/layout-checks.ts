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

/** After an entry's key, where its heading stands: some kinds of entry have no box around it. */
const HEADING = /^\/(item-header|field-(name|position|phone|language|fluency)$)/

/** A section, an entry or one of its roles: what can have a heading. */
interface Part {
  key: string
  /** Where its heading begins. */
  page?: number
  /** The first line that isn't of the heading, or is of a heading torn in two. */
  rest?: { page: number; key: string }
}

/**
 * Sections, entries and roles whose heading stands alone at the foot of a page, or is itself torn.
 * What stands right below another heading takes that one along.
 */
export function findOrphanedHeadings({ pages }: Layout): Torn<string>[] {
  const parts = new Map<string, Part>()
  for (const [page, sheet] of pages.entries()) {
    for (const line of printedLines(sheet)) {
      for (const { key, isHeading } of headedParts(line)) {
        const part = parts.get(key) ?? { key }
        parts.set(key, part)
        if (isHeading && (part.page ?? page) === page) part.page = page
        else part.rest ??= { page, key: line }
      }
    }
  }
  const begun = [...parts.values()].flatMap((part) =>
    part.page === undefined || !part.rest ? [] : { ...part, page: part.page, rest: part.rest },
  )
  const withHeadingAbove = (torn: (typeof begun)[number]): Torn<string> => {
    const above = begun.find(
      ({ key, page, rest }) =>
        page === torn.page && torn.key.startsWith(`${key}/`) && rest.key.startsWith(torn.key),
    )
    return above ? withHeadingAbove(above) : { ...torn, within: torn.key }
  }
  return begun.filter(({ page, rest }) => rest.page > page).map(withHeadingAbove)
}

function headedParts(line: string): { key: string; isHeading: boolean }[] {
  const { section, item, role } = enclosingParts(line)
  const inner = role ?? item
  const isHeading = inner !== undefined && HEADING.test(line.slice(inner.length))
  return [
    { key: section, isHeading: line.includes('/section-heading') },
    { key: item, isHeading: isHeading && !role },
    { key: role, isHeading },
  ].flatMap(({ key, isHeading: heads }) => (key === undefined ? [] : { key, isHeading: heads }))
}

/** The keys of a page's lines, in reading order. */
function printedLines(page: LaidOutPage): string[] {
  const keys: string[] = []
  const read = (box: LaidOutBox, inherited: string | undefined) => {
    const file = box.sourceLocation?.file ?? inherited
    const key = isPrintedLine(box) ? readMark(file)?.key : undefined
    if (key) keys.push(key)
    for (const child of box.children) read(child, file)
  }
  for (const box of page.elements) read(box, undefined)
  return keys
}

const isPrintedLine = ({ nodeType, textContent, y, height }: LaidOutBox) =>
  nodeType === 'TextLine' &&
  Boolean(textContent?.trim()) &&
  height > 0 &&
  !isUnplaced(height) &&
  y >= 0

/** Keys of sections that the engine could place nowhere. */
export function findMisplacedSections(layout: Layout): string[] {
  if (!hasRenderDefect({ layout })) return []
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
    const foot = page.contentY + page.contentHeight
    for (const { sourceLocation, y, height } of boxesOf(page)) {
      if (sourceLocation?.whole !== undefined && y + height > foot + 1) {
        overlong.add(sourceLocation.whole)
      }
    }
  }
  return [...overlong]
}

const UNPRINTED = ['was rendered as "?"', 'character(s) of source text did not render']

/** No font has a character. */
export const tellsTextLoss = (warning: string) => UNPRINTED.some((words) => warning.includes(words))

const CHARACTER = /"(\P{Cc}+?)" \(U\+/u

/** The characters that no font has. */
export const lostCharacters = (warnings: readonly string[]): string[] =>
  warnings.filter(tellsTextLoss).flatMap((warning) => CHARACTER.exec(warning)?.[1] ?? [])

/** Nothing is missing on the pages that nobody was told of. */
export function assertNoTextLoss(missingFonts: readonly string[], warnings: readonly string[]) {
  if (missingFonts.length > 0) {
    throw lost(`Fonts could not be loaded: ${missingFonts.join(', ')}. Retry the export.`)
  }
  if (warnings.some(tellsTextLoss)) {
    throw lost(
      'Some PDF text could not be rendered. Choose a font containing these characters, then retry the export.',
    )
  }
}

const lost = (message: string) => new Error(message, { cause: 'pdf-text-loss' })
