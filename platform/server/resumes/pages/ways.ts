import { type Piece, rowsOf, startOf } from './page-text'

/** One way of reading a page: straight across, in columns, or with headings beside what they head. */
export interface Way {
  kind: 'across' | 'columns' | 'beside'
  /** Where the second column begins. */
  at: number
  /** Where a third one begins, if there is any. */
  third?: number
}

/** A long address may stick out of its column, a table doesn't. */
export const isLeftOf = (at: number) => {
  const fits = ({ end, width, tableEnd }: Piece) =>
    tableEnd === undefined ? end - at <= Math.max(3, width / 4) : tableEnd <= at
  return { begins: (piece: Piece) => piece.x < at - 2, fits }
}

const MOST_PLACES = 6
/** A column takes at least as much, in points. */
const NARROWEST = 90

/** How many pieces begin at each place, two points wide. */
function countStarts(pieces: Piece[]): Map<number, number> {
  const starts = new Map<number, number>()
  for (const { x } of pieces) {
    const place = Math.round(x / 2)
    starts.set(place, (starts.get(place) ?? 0) + 1)
  }
  return starts
}

/** Where second columns could begin: where many lines begin, with white before them. */
function findPlaces(pieces: Piece[]): number[] {
  const starts = countStarts(pieces)
  const margin = startOf(pieces)
  const places = Array.from(starts, ([place, count]) => {
    const near = (starts.get(place - 1) ?? 0) + count + (starts.get(place + 1) ?? 0)
    const at = place * 2 - 4
    const { begins, fits } = isLeftOf(at)
    const before = pieces.filter(begins)
    const left = before.filter(fits).length
    const crossing = before.length - left
    return { at, near, crossing, left, rank: near - crossing * 0.7 }
  })
  const likely = places
    .filter(({ at, near, left }) => at > margin + 20 && near > 2 && left > 1)
    .filter(({ crossing }) => crossing < pieces.length * 0.3)
    .toSorted((a, b) => b.rank - a.rank)
  const kept: number[] = []
  for (const { at } of likely) {
    if (kept.length < MOST_PLACES && kept.every((one) => Math.abs(one - at) > 7)) kept.push(at)
  }
  return kept
}

export function waysToRead(pages: Piece[][]): Way[] {
  const pieces = pages.flat().filter(({ tableEnd }) => tableEnd === undefined)
  const across: Way = { at: 0, kind: 'across' }
  if (pieces.length < 6) return [across]
  return [
    across,
    ...findPlaces(pieces).flatMap((at): Way[] => [
      { at, kind: 'columns' },
      { at, kind: 'beside' },
    ]),
  ]
}

/** A page in two columns may have a third one. */
export function waysWithMore(pages: Piece[][], { at, kind }: Way): Way[] {
  if (kind !== 'columns') return []
  const places = findPlaces(pages.flat().filter(({ tableEnd }) => tableEnd === undefined))
  return places
    .filter((place) => Math.abs(place - at) > NARROWEST)
    .map((place) => ({ kind, at: Math.min(at, place), third: Math.max(at, place) }))
}

/** A stretch of a page: what stands across it, and below that its two sides. */
export interface Band {
  across: Piece[]
  left: Piece[]
  right: Piece[]
}

export function bandsAt(pieces: Piece[], at: number): Band[] {
  const { begins, fits } = isLeftOf(at)
  const bands: Band[] = []
  for (const row of rowsOf(pieces.toSorted((a, b) => a.y - b.y))) {
    const last = bands.at(-1)
    if (row.some((piece) => begins(piece) && !fits(piece))) {
      const isBegun = last && last.left.length + last.right.length === 0
      if (isBegun) last.across.push(...row)
      else bands.push({ across: row, left: [], right: [] })
      continue
    }
    const band = last ?? { across: [], left: [], right: [] }
    if (!last) bands.push(band)
    for (const piece of row) (begins(piece) ? band.left : band.right).push(piece)
  }
  return bands
}
