import { isDate, type Piece, rowsOf } from './page-text'

/** Room for a letter, and the white between two cells. */
const FULL = 1.9
const gapBetween = (left: Piece, right: Piece) => (right.x - left.end) / left.size

/** A date and the titles before it. */
interface Dated {
  date: Piece
  /** Those that leave no room between each other and the date. */
  full: Piece[]
  gap: number
}

function datedIn(row: Piece[]): Dated[] {
  return row.flatMap((date, at) => {
    const last = row[at - 1]
    if (!last || !isDate(date) || isDate(last)) return []
    let first = at
    while (first > 0 && gapBetween(row[first - 1]!, row[first]!) < FULL) first--
    return { date, full: row.slice(first, at), gap: gapBetween(last, date) }
  })
}

const goesOn = (title: Piece, rest: Piece) =>
  Math.abs(rest.x - title.x) < 2 &&
  rest.end < title.end &&
  rest.look === title.look &&
  rest.size === title.size &&
  !isDate(rest)

/** What titles go on with, when nothing else stands right below them. */
function restsOf({ date, full }: Dated, pieces: Piece[]): [title: Piece, rest: Piece][] {
  const [first] = full
  if (!first) return []
  const isBelow = ({ x, y }: Piece) =>
    x > first.x - 2 && x < date.end && y > first.y + 1 && y < first.y + first.size * 2.2
  const [below = []] = rowsOf(pieces.filter(isBelow))
  const rests = below.flatMap((rest): [Piece, Piece][] => {
    const title = full.find((one) => goesOn(one, rest))
    return title ? [[title, rest]] : []
  })
  return rests.length === below.length ? rests : []
}

/** Titles too long for the room beside a date at the margin go on below themselves: they are one again. */
export function joinBrokenTitles(pieces: Piece[]): Piece[] {
  const dated = rowsOf(pieces).flatMap(datedIn)
  const isAtMargin = ({ date, gap }: Dated) =>
    dated.some((other) => Math.abs(other.date.end - date.end) < 2 && other.gap > gap + 1)
  const rests = new Map(dated.filter(isAtMargin).flatMap((one) => restsOf(one, pieces)))
  const taken = new Set(rests.values())
  return pieces
    .filter((piece) => !taken.has(piece))
    .map((piece) => ({ ...piece, text: piece.text + (rests.get(piece)?.text ?? '') }))
}
