import { type TextLine, textLine } from '@/platform/server/resumes/text-line'
import { closeUp, linesOf } from './page-lines'
import { type Piece, rowsOf, startOf } from './page-text'
import { bandsAt, type Way } from './ways'

/** Short pieces below each other in the same letters are one heading. */
function headingsOf(pieces: Piece[]): Piece[][] {
  const headings: Piece[][] = []
  for (const piece of pieces) {
    const last = headings.at(-1)
    const isNear = last && piece.y - last.at(-1)!.y < piece.size * 2.2
    if (isNear && piece.look === last[0]!.look) last.push(piece)
    else headings.push([piece])
  }
  return headings
}

/** What a heading is beside begins below the widest gap between the one before and its own end. */
function findStart(heading: Piece[], before: Piece[] | undefined, rows: Piece[][]): number {
  if (!before) return 0
  const [from, { y: to, size }] = [before.at(-1)!.y, heading[0]!]
  const yOf = (row: Piece[]) => row[0]!.y
  let best = rows.findIndex((row) => yOf(row) > to - size * 0.5)
  let widest = 0
  for (const [at, row] of rows.entries()) {
    const above = rows[at - 1]
    if (!above || yOf(row) <= from + 1 || yOf(row) > to + size * 0.6) continue
    const gap = yOf(row) - yOf(above)
    if (gap >= widest - 0.5) [widest, best] = [gap, at]
  }
  return best < 0 ? rows.length : best
}

const headingLine = (heading: Piece[]): TextLine => {
  const { size, look } = heading[0]!
  const text = heading.map((piece) => closeUp(piece.text)).join(' ')
  return textLine(text, { size, look, room: Infinity, gap: 2 })
}

/** Each of the short pieces at the left heads what stands beside it. */
function linesBeside(left: Piece[], right: Piece[], margin: number): TextLine[] {
  const headings = headingsOf(left)
  const rows = rowsOf(right)
  const starts = headings.map((heading, at) => findStart(heading, headings[at - 1], rows))
  const whole = linesOf(right, margin)
  // Lines that say nothing are left out: then rows are read one by one.
  const lines = rows.length === whole.length ? whole : rows.flatMap((row) => linesOf(row, margin))
  return headings.flatMap((heading, at) => {
    const headed = lines.slice(starts[at], starts[at + 1] ?? lines.length)
    // What stands beside nothing heads nothing.
    return headed.length > 0 ? [headingLine(heading), ...headed] : linesOf(heading, margin)
  })
}

/** Columns go on over the pages: the left one is read to its end, then the right one. */
function createColumns(
  lines: TextLine[],
  at: number,
  linesAtRight: (pieces: Piece[]) => TextLine[],
) {
  let [left, right]: TextLine[][] = [[], []]
  return {
    add(more: Piece[], beside: Piece[]) {
      left!.push(...linesOf(more, 0, at - (more[0]?.size ?? 0)))
      right!.push(...linesAtRight(beside))
    },
    close() {
      const [first, ...rest] = right!
      lines.push(...left!)
      if (first) lines.push({ ...first, opensColumn: left!.length > 0 }, ...rest)
      ;[left, right] = [[], []]
    },
  }
}

export function linesInWay(pages: Piece[][], { at, kind, third }: Way, width: number): TextLine[] {
  // Text reaches as close to the right edge of the page as to the left one.
  const across = (pieces: Piece[]) =>
    linesOf(pieces, pieces.length > 0 ? width - startOf(pieces) : 0)
  if (kind === 'across') return pages.flatMap(across)
  const lines: TextLine[] = []
  const margin = width - Math.min(...pages.filter((page) => page.length > 0).map(startOf))
  const columns = createColumns(lines, at, (pieces) =>
    third === undefined
      ? linesOf(pieces, 0, margin)
      : linesInWay([pieces], { at: third, kind }, width),
  )
  for (const band of pages.flatMap((pieces) => bandsAt(pieces, at))) {
    if (band.across.length > 0) {
      columns.close()
      lines.push(...across(band.across))
    }
    if (kind === 'columns') columns.add(band.left, band.right)
    else if (band.left.length === 0) lines.push(...across(band.right))
    else lines.push(...linesBeside(band.left, band.right, width - startOf(band.right)))
  }
  columns.close()
  return lines
}
