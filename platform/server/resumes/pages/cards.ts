import { findDate } from '@/platform/server/resumes/period'
import { areApart, type Grid, gridBelow, lookOf, NEAR } from './grid'
import { isDate, type Piece, rowsOf } from './page-text'

/** Cards begin alike: with names in the same letters, or with dates. */
const areAlike = (tops: Piece[]) =>
  tops.every((top) => lookOf(top) === lookOf(tops[0]!)) &&
  (tops.every(isDate) || !tops.some(isDate))

/** Most lines of a card begin at its left edge, and one of them says when it was. */
function isCard(top: Piece, column: Piece[]): boolean {
  const rows = rowsOf(column)
  const aligned = rows.filter(([first]) => Math.abs(first!.x - top.x) < NEAR).length
  const isDated = [top, ...column].some(({ text }) => findDate(text))
  return rows.length > 0 && aligned >= rows.length * 0.6 && isDated
}

/** Several schools or jobs may stand beside each other under one heading. */
export function cardsUnder(
  heading: Piece,
  tops: Piece[] | undefined,
  pieces: Piece[],
  isHeading: (piece: Piece) => boolean,
): Grid | undefined {
  if (!tops || !areApart(tops) || !areAlike(tops)) return undefined
  // A column with headings of its own is none of cards.
  const isHeaded = pieces.some((one) => isHeading(one) && one.x > heading.x + NEAR * 10)
  if (isHeaded || tops[0]!.x < heading.x - NEAR) return undefined
  const isAcross = (one: Piece) =>
    tops.some(({ x }) => one.x < x - NEAR && one.end > x + NEAR) || isHeading(one)
  const next = pieces.find((one) => one.y > tops[0]!.y + NEAR && isAcross(one))
  const grid = gridBelow(tops, pieces, next?.y ?? Infinity)
  return tops.every((top, at) => isCard(top, grid.columns[at]!))
    ? { ...grid, left: heading.x }
    : undefined
}
