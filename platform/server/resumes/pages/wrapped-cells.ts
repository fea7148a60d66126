import type { Piece } from './page-text'

/** Tables without rules: a cell that was too long for its column goes on below itself. */

/** In letters of full width. */
const firstWord = (text: string) =>
  /^\p{Script=Han}/u.test(text) ? 1 : (/^\S+/.exec(text)?.[0].length ?? 0) * 0.5

/** What a piece goes on with, if the next one in its row left it no room. */
function goesOn(piece: Piece, beside: Piece | undefined, below: Piece): boolean {
  const limit = beside?.x ?? Infinity
  const isBelow = Math.abs(piece.x - below.x) < 3 && below.y - piece.y < piece.size * 2.2
  return isBelow && below.end < limit && piece.end + firstWord(below.text) * below.size > limit - 4
}

const joined = (piece: Piece, below: Piece): Piece => {
  const areWords = /\w$/.test(piece.text) && /^\w/.test(below.text)
  const text = piece.text + (areWords ? ' ' : '') + below.text
  return { ...piece, text, end: below.end, width: below.end - piece.x }
}

/** Rows in which every piece only ends one from above are no rows of their own. */
export function joinWrappedCells(rows: Piece[][]): Piece[][] {
  const whole: Piece[][] = []
  for (const row of rows) {
    const above = whole.at(-1) ?? []
    const owners = row.map((piece) =>
      above.findIndex((one, at) => above[at + 1] && goesOn(one, above[at + 1], piece)),
    )
    // One alone may be anything.
    const areSome = row.length > 1 && row.length < above.length
    const isRest = above.length > 2 && areSome && owners.every((at) => at >= 0)
    if (!isRest) whole.push([...row])
    else for (const [at, owner] of owners.entries()) above[owner] = joined(above[owner]!, row[at]!)
  }
  return whole
}
