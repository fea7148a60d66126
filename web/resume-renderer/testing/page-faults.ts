import type { ResumeDocument } from '@/web/model/resume/document'
import type { LaidOutBox, LaidOutPage, Layout } from '@/web/resume-renderer/layout/engine-nodes'
import { enclosingParts, parseSemanticNodeKey } from '@/web/resume-renderer/layout/node-key'
import { readMark } from '@/web/resume-renderer/layout/page-map'

interface Piece {
  key: string
  page: number
  box: LaidOutBox
  /** The one around it. */
  parent?: LaidOutBox
}

/** What a recruiter would take for carelessness where one page ends and the next begins. */
export function findPageFaults({ pages }: Layout, document: ResumeDocument): string[] {
  const pieces = pages.flatMap(piecesOf)
  const lines = pieces.filter(({ box }) => box.textContent?.trim())
  return [
    ...headingsAlone(lines),
    ...linesAlone(pieces),
    ...cutBoxes(pieces),
    ...outside(pieces, pages),
    ...holes(pieces, pages, document),
  ]
}

function piecesOf(page: LaidOutPage, index: number): Piece[] {
  const pieces: Piece[] = []
  const read = (box: LaidOutBox, outer: Omit<Piece, 'box' | 'page'>) => {
    const key = readMark(box.sourceLocation?.file)?.key ?? outer.key
    pieces.push({ ...outer, key, page: index, box })
    for (const child of box.children) read(child, { key, parent: box })
  }
  for (const box of page.elements) read(box, { key: '' })
  return pieces
}

const titleOf = (piece?: Piece) => piece?.box.textContent?.trim().slice(0, 12)

/** What comes after an entry's key where its heading stands. Some kinds of entry have no box for it. */
const HEADING = /^\/(item-header|field-(name|position|phone|language|fluency)$)/

/** All lines of a heading stand on one page, with something of what they head. */
function headingsAlone(lines: readonly Piece[]): string[] {
  const parts = new Map<string, { heads: Piece[]; rest: Piece[] }>()
  const note = (part = '', isHead = false, line: Piece) => {
    const known = parts.get(part) ?? { heads: [], rest: [] }
    known[isHead ? 'heads' : 'rest'].push(line)
    parts.set(part, known)
  }
  for (const line of lines) {
    const { section, item = '' } = enclosingParts(line.key)
    const [role] = /^\/item-(?!header)[^/]*/.exec(line.key.slice(item.length)) ?? ['']
    const isHead = HEADING.test(line.key.slice(item.length + role.length))
    note(section, line.key.includes('/section-heading'), line)
    if (item) note(item + role, isHead, line)
    if (role) note(item, false, line)
  }
  return [...parts.values()].flatMap(({ heads, rest }) => {
    const first = heads[0]
    if (!first) return []
    if (heads.some(({ page }) => page !== first.page)) return [`heading torn: ${titleOf(first)}`]
    const isAlone = rest.length > 0 && rest.every(({ page }) => page > first.page)
    return isAlone ? [`heading alone: ${titleOf(first)}`] : []
  })
}

/** No paragraph leaves a single line behind, or sends one ahead. */
function linesAlone(pieces: readonly Piece[]): string[] {
  const texts = new Map<unknown, Piece[]>()
  for (const piece of pieces) {
    const text = piece.box.textContent && piece.parent?.sourceLocation
    if (text) texts.set(text, [...(texts.get(text) ?? []), piece])
  }
  return [...texts.values()].flatMap((lines) => {
    const pages = lines.map(({ page }) => page)
    const isAlone =
      new Set(pages).size > 1 &&
      [...new Set(pages)].some((page) => pages.indexOf(page) === pages.lastIndexOf(page))
    return isAlone ? [`line alone: ${titleOf(lines[0])}`] : []
  })
}

/** Marks and pictures stand whole on one page. */
function cutBoxes(pieces: readonly Piece[]): string[] {
  const pages = new Map<unknown, number>()
  return pieces.flatMap(({ box, page, key }) => {
    if (
      !key ||
      box.children.length > 0 ||
      box.textContent ||
      !box.sourceLocation ||
      box.height === 0
    )
      return []
    const before = pages.get(box.sourceLocation)
    pages.set(box.sourceLocation, page)
    return before !== undefined && before !== page ? [`cut: ${key}`] : []
  })
}

/** Nothing hangs over the page's margins. */
const outside = (pieces: readonly Piece[], pages: readonly LaidOutPage[]) =>
  pieces
    .filter(({ box, page }) => {
      const { contentX, contentY, contentWidth, contentHeight } = pages[page]!
      return (
        Boolean(box.textContent?.trim()) &&
        (box.x < contentX - 1 ||
          box.x + box.width > contentX + contentWidth + 1 ||
          box.y < contentY - 1 ||
          box.y + box.height > contentY + contentHeight + 1)
      )
    })
    .map((piece) => `outside the margins: ${titleOf(piece)}`)

/** A column ends high above the page's foot, and goes on on the next page, though nobody asked for it. */
function holes(
  pieces: readonly Piece[],
  pages: readonly LaidOutPage[],
  document: ResumeDocument,
): string[] {
  const printed = groupBy(
    pieces.filter(({ box, key }) => enclosingParts(key).section && isPrinted(box)),
    ({ key }) => enclosingParts(key).section,
  )
  const columns = groupBy([...printed.values()], (section) => {
    const start = Math.min(...section.map(({ box }) => box.x))
    return start > pages[0]!.width / 6 ? 'second' : 'first'
  })
  return [...columns.values()].flatMap((sections) => {
    const own = sections.flat()
    return pages.flatMap(({ height, contentY, contentHeight }, index) => {
      const next = own.find(({ page }) => page === index + 1)
      if (!next || isAskedFor(next.key, document)) return []
      const bottoms = own.filter(({ page }) => page === index).map(({ box }) => box.y + box.height)
      const hole = contentY + contentHeight - Math.max(contentY, ...bottoms)
      return hole > height / 4 ? [`hole of ${Math.round(hole)} before ${next.key}`] : []
    })
  })
}

const isPrinted = ({ textContent, nodeType }: LaidOutBox) =>
  Boolean(textContent?.trim()) || nodeType === 'Svg'

function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key) {
  const groups = new Map<Key, Item[]>()
  for (const item of items) groups.set(keyOf(item), [...(groups.get(keyOf(item)) ?? []), item])
  return groups
}

function isAskedFor(key: string, { sections, summary }: ResumeDocument): boolean {
  const part = parseSemanticNodeKey(enclosingParts(key).section ?? '')
  const id = part?.kind === 'section' ? part.sectionId : ''
  const section = id === 'summary' ? summary : sections[id as keyof typeof sections]
  return section.startOnNewPage || section.keepTogether
}
