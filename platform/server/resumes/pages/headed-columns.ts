import { headingOf } from '@/platform/server/resumes/headings'
import { cardsUnder } from './cards'
import { areApart, type Grid, gridBelow, lookOf, NEAR, unfold } from './grid'
import { closeUp } from './page-lines'
import { type Piece, rowsOf, startOf } from './page-text'

/**
 * Headings beside each other on one line head columns of their own, anywhere on a page: these are put
 * below each other, as they are read.
 */

const isBrief = ({ text }: Piece) =>
  text.replace(/\s/g, '').length <= 24 && !/[\d，。；：]/.test(text)
const isKnown = ({ text }: Piece) => headingOf(closeUp(text)) !== undefined

/** The look that headings share, and little else has. */
function looksOfHeadings(pieces: Piece[]): Set<string> {
  const alike = new Map<string, Piece[]>()
  for (const piece of pieces) alike.set(lookOf(piece), [...(alike.get(lookOf(piece)) ?? []), piece])
  const letters = (some: Piece[]) => some.reduce((sum, { text }) => sum + text.length, 0)
  const most = Math.max(...Array.from(alike.values(), letters))
  const areHeadings = (some: Piece[]) => {
    const brief = some.filter(isBrief)
    const known = brief.filter(isKnown).length
    return known > 0 && known >= brief.length * 0.3 && letters(some) < most
  }
  return new Set(Array.from(alike).flatMap(([look, some]) => (areHeadings(some) ? look : [])))
}

/** Where the columns end: where something goes across them, or what the last heading above that begins. */
function findBottom(rows: Piece[][], starts: number[], isHeading: (piece: Piece) => boolean) {
  const columnOf = ({ x }: Piece) => starts.findLastIndex((start) => x >= start - NEAR)
  let alone: number | undefined
  for (const row of rows) {
    const headings = row.filter(isHeading)
    if (headings.length > 1) return row[0]!.y
    if (headings.length === 1 && columnOf(headings[0]!) === 0) alone = row[0]!.y
    const isAcross = row.some(
      (piece) => piece.end > (starts[columnOf(piece) + 1] ?? Infinity) + NEAR,
    )
    // What stands beside nothing at the right is a date at the page's own edge.
    const isOut = starts.some((start, at) => {
      const first = at > 0 && row.find((piece) => columnOf(piece) === at)
      return first && first.x - start > ((starts[at + 1] ?? first.end) - start) * 0.4
    })
    if (isAcross || isOut) return alone ?? row[0]!.y
  }
  return Infinity
}

/** Each heading has something to head, and the page isn't simply set in two columns. */
function isGrid({ tops, columns }: Grid, pieces: Piece[]): boolean {
  const [{ y }, second] = tops as [Piece, Piece]
  const above = pieces.filter((piece) => piece.y < y - NEAR)
  const isWhole = above.length === 0 || above.some(({ x }) => Math.abs(x - second.x) < NEAR)
  const isFull = columns.every(([first], at) => first && first.y - tops[at]!.y < tops[at]!.size * 5)
  return isFull && (tops.length > 2 || !isWhole)
}

/** Headings well apart, with nothing else between and behind them. */
const areBeside = (headings: Piece[], row: Piece[]) =>
  areApart(headings) &&
  row.every((piece) => piece.x < headings[0]!.x || headings.includes(piece)) &&
  headings.some(isKnown)

function columnsUnder(headings: Piece[], pieces: Piece[], isHeading: (piece: Piece) => boolean) {
  const [{ x, y }] = headings as [Piece]
  const below = pieces.filter((piece) => piece.y > y + NEAR && piece.x >= x - NEAR)
  const starts = headings.map((heading) => heading.x)
  const grid = gridBelow(headings, pieces, findBottom(rowsOf(below), starts, isHeading))
  return isGrid(grid, pieces) ? grid : undefined
}

function findGrid(pieces: Piece[], above: number): Grid | undefined {
  const looks = looksOfHeadings(pieces)
  // The names of a table's columns head no columns of the page.
  const isHeading = (piece: Piece) =>
    looks.has(lookOf(piece)) && isBrief(piece) && piece.tableEnd === undefined
  const rows = rowsOf(pieces)
  for (const [at, row] of rows.entries()) {
    if (row[0]!.y <= above) continue
    const headings = row.filter(isHeading)
    const found = areBeside(headings, row)
      ? columnsUnder(headings, pieces, isHeading)
      : headings.length === 1 && cardsUnder(headings[0]!, rows[at + 1], pieces, isHeading)
    if (found) return found
  }
  return undefined
}

export function unfoldColumns(pieces: Piece[], width: number): Piece[] {
  const margin = width - startOf(pieces)
  let [whole, above] = [pieces, -Infinity]
  for (let grid = findGrid(whole, above); grid; grid = findGrid(whole, above)) {
    ;[whole, above] = unfold(whole, grid, margin)
  }
  return whole
}
