import { findEdge } from './page-lines'
import type { Piece } from './page-text'

export const NEAR = 3
/** A column takes at least as much, in points. */
const NARROWEST = 60

export const lookOf = ({ look, size }: Piece) => `${look} ${Math.round(size * 2)}`

/** Pieces that stand well apart on one line. */
export const areApart = (pieces: Piece[]) =>
  pieces.length > 1 && pieces.every(({ x }, at) => at === 0 || x - pieces[at - 1]!.x > NARROWEST)

/** Columns beside each other somewhere on a page. */
export interface Grid {
  /** What each of them begins with. */
  tops: Piece[]
  /** What stands below that. */
  columns: Piece[][]
  /** From where on everything below moves down with it. */
  left: number
  /** Where it is over. */
  bottom: number
}

/** What stands below each of some pieces, down to where their columns are over. */
export function gridBelow(tops: Piece[], pieces: Piece[], bottom: number): Grid {
  const [{ y }] = tops as [Piece]
  const columns = tops.map(({ x }, at) =>
    pieces.filter(
      (piece) =>
        piece.y > y + NEAR &&
        piece.y < bottom - NEAR &&
        piece.x >= x - NEAR &&
        piece.x < (tops[at + 1]?.x ?? Infinity) - NEAR,
    ),
  )
  return { tops, columns, left: tops[0]!.x, bottom }
}

/** The columns of a grid below each other, and all that follows below them. */
export function unfold(
  pieces: Piece[],
  { tops, columns, left, bottom }: Grid,
  margin: number,
): [Piece[], number] {
  const [{ x: start, y: top, size }] = tops as [Piece]
  const moved = new Map<Piece, Piece>()
  let down = 0
  for (const [at, first] of tops.entries()) {
    const column = columns[at]!
    const next = tops[at + 1]
    const across = first.x - start
    const edge = findEdge(column, next ? next.x - size : margin) - across
    const end = Math.max(...column.map(({ y }) => y))
    for (const piece of [first, ...column]) {
      const place = { x: piece.x - across, end: piece.end - across, y: piece.y + down }
      moved.set(piece, { ...piece, ...place, edge })
    }
    down += end - top + size * 3
  }
  const rest = bottom < Infinity ? Math.max(0, top + down - bottom) : 0
  const whole = pieces.map((piece) => {
    const isBelow = piece.x >= left - NEAR && piece.y >= bottom - NEAR
    return moved.get(piece) ?? (isBelow ? { ...piece, y: piece.y + rest } : piece)
  })
  return [whole.toSorted((a, b) => a.y - b.y || a.x - b.x), top + down - size * 2]
}
