import { findDate } from '@/platform/server/resumes/period'
import type { Piece } from './page-text'

const isLonely = ({ text }: Piece) => findDate(text)?.rest === '' || /^(至今|present)$/i.test(text)
const dayOf = ({ text }: Piece) => findDate(text)?.date ?? '9999'

/** Whether two dates stand closer to each other than to those around them. */
function isPair([above, first, second, below]: (Piece | undefined)[]): boolean {
  if (!first || !second || dayOf(first) > dayOf(second)) return false
  const gap = second.y - first.y
  const isApart = (distance: number) => distance > gap * 1.25
  return (
    gap < first.size * 2.2 &&
    (!above || isApart(first.y - above.y)) &&
    (!below || isApart(below.y - second.y))
  )
}

/** Dates of one margin, from top to bottom. */
function marginsOf(pieces: Piece[]): Piece[][] {
  const margins: Piece[][] = []
  for (const date of pieces.filter(isLonely).toSorted((a, b) => a.y - b.y)) {
    const margin = margins.find(([first]) => Math.abs(first!.x - date.x) < 2)
    if (margin) margin.push(date)
    else margins.push([date])
  }
  return margins
}

/** "2024.9" above "2027.6" is one period where dates stand in pairs. */
export function joinStackedDates(pieces: Piece[]): Piece[] {
  const seconds = new Map<Piece, Piece>()
  for (const dates of marginsOf(pieces)) {
    const pairs = dates.flatMap((first, at): [Piece, Piece][] =>
      isPair([dates[at - 1], first, dates[at + 1], dates[at + 2]]) ? [[first, dates[at + 1]!]] : [],
    )
    if (pairs.length > 1) for (const [first, second] of pairs) seconds.set(first, second)
  }
  const taken = new Set(seconds.values())
  return pieces.flatMap((piece) => {
    if (taken.has(piece)) return []
    const second = seconds.get(piece)
    return second ? { ...piece, text: `${piece.text} - ${second.text}` } : piece
  })
}
