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

/**
 * The middle of the free strip between two columns, or null. A strip that only dates stand beyond
 * parts no columns.
 */
function findGutter(pieces: Piece[]): number | null {
  const left = Math.min(...pieces.map(({ x }) => x))
  const right = Math.max(...pieces.map(({ end }) => end))
  const width = right - left
  let best: { at: number; crossing: number } | null = null
  for (let at = left + width * 0.2; at < left + width * 0.8; at += 3) {
    const crossing = pieces.filter(({ x, end }) => x < at - 3 && end > at + 3).length
    const sides = [pieces.filter(({ end }) => end <= at + 3), pieces.filter(({ x }) => x >= at - 3)]
    const areColumns = sides.every(
      (side) =>
        side.length >= Math.max(4, pieces.length * 0.15) &&
        side.filter(isDate).length < side.length * 0.5 &&
        areAligned(side),
    )
    if (!areColumns || crossing > pieces.length * 0.08) continue
    if (!best || crossing < best.crossing) best = { at, crossing }
  }
  return best && best.at
}

/** A column's lines mostly begin at the same few places. */
function areAligned(side: Piece[]): boolean {
  const starts = new Map<number, number>()
  for (const { x } of side) {
    const place = Math.round(x / 4)
    starts.set(place, (starts.get(place) ?? 0) + 1)
  }
  return Math.max(...starts.values()) >= side.length * 0.4
}

function linesOf(pieces: Piece[]): TextLine[] {
  const rows: Piece[][] = []
  for (const piece of pieces) {
    const row = rows.at(-1)
    if (row && Math.abs(row[0]!.y - piece.y) < row[0]!.size * 0.5) row.push(piece)
    else rows.push([piece])
  }
  return rows
    .map((row) =>
      textLine(
        row
          .toSorted((a, b) => a.x - b.x)
          .map(({ text }) => text)
          .join('\t'),
        Math.max(...row.map(({ size }) => size)),
      ),
    )
    .filter(({ text }) => text !== '')
}

/** The lines of a page as a person reads them: the left column, then the right one. */
export function linesOfPage(runs: PageText[]): TextLine[] {
  const pieces = piecesOf(runs.filter(({ text }) => text.trim() !== ''))
  const gutter = pieces.length > 0 ? findGutter(pieces) : null
  if (gutter === null) return linesOf(pieces)
  const across = pieces.filter(({ x, end }) => x < gutter - 3 && end > gutter + 3)
  const columns = [
    pieces.filter(({ end }) => end <= gutter + 3),
    pieces.filter(({ x, end }) => x >= gutter - 3 && end > gutter + 3),
  ]
  return [...across.filter(isAbove(columns)), ...columns.flat(), ...across.filter(isBelow(columns))]
    .reduce<Piece[][]>(
      (blocks, piece) => {
        const block = blocks.at(-1)!
        const last = block.at(-1)
        if (last && piece.y < last.y - 1) blocks.push([piece])
        else block.push(piece)
        return blocks
      },
      [[]],
    )
    .flatMap(linesOf)
}

const topOf = (columns: Piece[][]) => Math.min(...columns.flat().map(({ y }) => y))
const isAbove = (columns: Piece[][]) => (piece: Piece) => piece.y <= topOf(columns)
const isBelow = (columns: Piece[][]) => (piece: Piece) => piece.y > topOf(columns)
