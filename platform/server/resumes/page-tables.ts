import type { Piece } from './page-lines'
import { headingOf } from './resume-sections'
import { CONTENT, isTableHead, TIME } from './table-head'

/** Where one entry ends between the dates of two: at the widest gap. */
function findBreak(pieces: Piece[], from: number, to: number): number {
  const lines = [...new Set(pieces.map(({ y }) => y))].filter((y) => y >= from - 1 && y <= to + 1)
  const gaps = lines.slice(1).map((y, at) => ({ at: (y + lines[at]!) / 2, size: y - lines[at]! }))
  const widest = Math.max(...gaps.map(({ size }) => size))
  return gaps.findLast(({ size }) => size > widest - 1)?.at ?? to
}

const SLACK = 3
const columnOf = (x: number, starts: number[]) => starts.findLastIndex((one) => x >= one - SLACK)

/** Where the columns begin: their heads may stand in the middle. */
function columnStarts(pieces: Piece[], heads: Piece[]): number[] {
  const starts: number[] = []
  for (const x of pieces.map((piece) => piece.x).toSorted((a, b) => a - b)) {
    if (x > (starts.at(-1) ?? -Infinity) + SLACK) starts.push(x)
  }
  return starts.length === heads.length ? starts : heads.map(({ x, size }) => x - size)
}

/** The cells of one entry on one line, then what its last column tells, line by line. */
function foldEntry(entry: Piece[], heads: Piece[], starts: number[]): Piece[] {
  const cells = heads.map((_, at) => entry.filter(({ x }) => columnOf(x, starts) === at))
  const y = Math.min(...entry.map((piece) => piece.y))
  return cells.flatMap((cell, at) => {
    const [first] = cell
    if (!first) return []
    if (CONTENT.test(heads[at]!.text)) {
      return cell.map((piece) => ({ ...piece, y: piece.y + piece.size * 0.6 }))
    }
    return [{ ...first, y, text: cell.map(({ text }) => text).join('') }]
  })
}

/** Cells stand apart on a page and break their lines each for itself: entries are put together again. */
export function foldTables(rows: Piece[][]): Piece[][] {
  const at = rows.findIndex((row) => isTableHead(row.map(({ text }) => text)))
  if (at < 0) return rows
  const heads = rows[at]!
  const isOutside = (row: Piece[]) =>
    (row.length === 1 && headingOf(row[0]!.text) !== undefined) ||
    isTableHead(row.map(({ text }) => text))
  const length = rows.slice(at + 1).findIndex(isOutside)
  const end = length < 0 ? rows.length : at + 1 + length
  const pieces = rows.slice(at + 1, end).flat()
  const time = heads.findIndex(({ text }) => TIME.test(text))
  const columns = columnStarts(pieces, heads)
  const isDated = ({ x, text }: Piece) => /(19|20)\d{2}/.test(text) && columnOf(x, columns) === time
  const dates = time < 0 ? [] : pieces.filter(isDated)
  // A period may break after its dash.
  const starts = dates.filter((_, index) => !/[-–—~～至]\s*$/.test(dates[index - 1]?.text ?? ''))
  const breaks = starts.slice(1).map((start, index) => findBreak(pieces, starts[index]!.y, start.y))
  const entries = starts.map((_, index) =>
    pieces.filter(
      ({ y }) => y > (breaks[index - 1] ?? -Infinity) && y <= (breaks[index] ?? Infinity),
    ),
  )
  const folded =
    starts.length > 0 ? entries.map((entry) => foldEntry(entry, heads, columns)) : [pieces]
  return [...rows.slice(0, at), ...folded, ...foldTables(rows.slice(end))]
}
