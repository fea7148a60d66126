import { headingOf } from './resume-sections'
import { type TextLine, textLine } from './text-line'

/** A run of letters on a page; `y` grows downwards. */
export interface PageText {
  text: string
  x: number
  y: number
  width: number
  size: number
}

/** Runs on one base line without a wide gap between them. */
interface Piece extends PageText {
  end: number
}

const joined = (left: Piece, right: PageText): Piece => {
  const gap = right.x - left.end
  const space = gap > right.size * 0.2 && !left.text.endsWith(' ') ? ' ' : ''
  const end = right.x + right.width
  return { ...left, text: left.text + space + right.text, end, width: end - left.x }
}

function piecesOf(runs: PageText[]): Piece[] {
  const ordered = runs.toSorted((a, b) =>
    Math.abs(a.y - b.y) < a.size * 0.4 ? a.x - b.x : a.y - b.y,
  )
  const pieces: Piece[] = []
  for (const run of ordered) {
    const last = pieces.at(-1)
    const isSameLine = last && Math.abs(last.y - run.y) < last.size * 0.4
    if (isSameLine && run.x - last.end < Math.max(last.size, run.size) * 1.2) {
      pieces[pieces.length - 1] = joined(last, run)
    } else pieces.push({ ...run, end: run.x + run.width })
  }
  return pieces
}

/** Dates at the right margin, which belong to the line beside them. */
const isDate = ({ text }: Piece) => /\d{4}|至今|present/i.test(text) && text.length < 30

/** How much of a column begins, or ends, at the same place. */
function alignment(side: Piece[], edge: 'x' | 'end' = 'x'): number {
  const starts = new Map<number, number>()
  for (const piece of side) {
    const place = Math.round(piece[edge] / 4)
    starts.set(place, (starts.get(place) ?? 0) + 1)
  }
  return Math.max(...starts.values()) / side.length
}

/** Dates, places and headings alone make no column: they stand apart from what they are about. */
function isColumn(side: Piece[], all: Piece[]): boolean {
  const content = side.filter((piece) => !isDate(piece) && !headingOf(piece.text))
  const isLarge = side.length >= Math.max(4, all.length * 0.15)
  const hasDatesOnly = side.filter(isDate).length >= side.length * 0.5
  const isMargin = alignment(side, 'end') > 0.8 && alignment(side) < 0.6
  return isLarge && !hasDatesOnly && !isMargin && content.length >= 3 && alignment(content) >= 0.4
}

/** How many lines a strip would part from the dates at their ends. */
const countTornDates = (left: Piece[], right: Piece[]): number =>
  right.filter(
    (date) =>
      isDate(date) &&
      left.some(({ y }) => Math.abs(y - date.y) < date.size * 0.5) &&
      !right.some(({ x, y }) => x < date.x && Math.abs(y - date.y) < date.size * 0.5),
  ).length

/** The middle of the free strip between two columns, or null. */
function findGutter(pieces: Piece[]): number | null {
  const start = Math.min(...pieces.map(({ x }) => x))
  const width = Math.max(...pieces.map(({ end }) => end)) - start
  let best: { at: number; flaws: number } | null = null
  for (let at = start + width * 0.2; at < start + width * 0.8; at += 3) {
    const crossing = pieces.filter(({ x, end }) => x < at - 3 && end > at + 3).length
    const left = pieces.filter(({ end }) => end <= at + 3)
    const right = pieces.filter(({ x }) => x >= at - 3)
    if (crossing > pieces.length * 0.08) continue
    if (!isColumn(left, pieces) || !isColumn(right, pieces)) continue
    const flaws = crossing + countTornDates(left, right) + 1 - alignment(right)
    if (!best || flaws < best.flaws) best = { at, flaws }
  }
  return best && best.at
}

/**
 * In the tables of a form a heading stands beside the middle of what it is about. It is put before
 * that: as many lines above it as below begin to its right.
 */
function headingsFirst(rows: Piece[][]): Piece[][] {
  const ordered: Piece[][] = []
  let settled = 0
  for (const [at, row] of rows.entries()) {
    const [heading, ...rest] = row
    const isBeside = (other: Piece[] | undefined) =>
      heading !== undefined && other !== undefined && other[0]!.x >= heading.end
    let above = 0
    while (at - above > settled && isBeside(rows[at - above - 1])) above++
    const below = rows.slice(at + 1, at + 1 + above)
    const isAmong = above > 0 && below.length === above && below.every(isBeside)
    const gap = (from: number) => rows[from + 1]![0]!.y - rows[from]![0]!.y
    // A heading beside the first of its lines stands further from what is above.
    const isBetween = isAmong && gap(at - 1) < gap(at) * 1.4
    if (heading && isBetween && headingOf(heading.text)) {
      ordered.splice(ordered.length - above, 0, [heading])
      if (rest.length > 0) ordered.push(rest)
      settled = at + 1 + above
    } else ordered.push(row)
  }
  return ordered
}

function linesOf(pieces: Piece[]): TextLine[] {
  const rows: Piece[][] = []
  for (const piece of pieces) {
    const row = rows.at(-1)
    if (row && Math.abs(row[0]!.y - piece.y) < row[0]!.size * 0.5) row.push(piece)
    else rows.push([piece])
  }
  const edge = Math.max(...pieces.map(({ end }) => end))
  return headingsFirst(rows.map((row) => row.toSorted((a, b) => a.x - b.x)))
    .map((row) => {
      const size = Math.max(...row.map((piece) => piece.size))
      const isFull = row.at(-1)!.end > edge - size * 3
      return { ...textLine(row.map(({ text }) => text).join('\t'), size), isFull }
    })
    .filter(({ text }) => text !== '')
}

/** What stands above two columns, in each of them, and below. A page without columns is all above. */
interface PageLayout {
  above: Piece[]
  columns: [Piece[], Piece[]] | null
  below: Piece[]
}

function layOut(runs: PageText[]): PageLayout {
  const pieces = piecesOf(runs.filter(({ text }) => text.trim() !== ''))
  const gutter = pieces.length > 0 ? findGutter(pieces) : null
  if (gutter === null) return { above: pieces, columns: null, below: [] }
  const left = pieces.filter(({ end }) => end <= gutter + 3)
  const right = pieces.filter(({ x, end }) => x >= gutter - 3 && end > gutter + 3)
  const across = pieces.filter((piece) => !left.includes(piece) && !right.includes(piece))
  const top = Math.min(...[...left, ...right].map(({ y }) => y))
  return {
    above: across.filter(({ y }) => y <= top),
    columns: [left, right],
    below: across.filter(({ y }) => y > top),
  }
}

/** Columns go on over the pages: the left one is read to its end, then the right one. */
export function linesOfPages(pages: PageText[][]): TextLine[] {
  const groups: PageLayout[][] = []
  for (const page of pages.map(layOut)) {
    const group = groups.at(-1)
    if (group?.[0]!.columns && page.columns) group.push(page)
    else groups.push([page])
  }
  return groups.flatMap((group) => {
    const column = (side: 0 | 1) => group.flatMap(({ columns }) => linesOf(columns?.[side] ?? []))
    const [first, ...right] = column(1)
    return [
      ...group.flatMap(({ above }) => linesOf(above)),
      ...column(0),
      ...(first ? [{ ...first, opensColumn: true }, ...right] : []),
      ...group.flatMap(({ below }) => linesOf(below)),
    ]
  })
}
