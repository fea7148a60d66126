import { headingOf } from '@/platform/server/resumes/headings'
import { type TextLine, textLine } from '@/platform/server/resumes/text-line'
import { isDate, type Piece, rowsOf } from './page-text'

/** "C O N T A C T" and "视 觉 设 计" are spaced out for their looks. */
export function closeUp(text: string): string {
  const parts = text.split(' ')
  const isSpaced =
    parts.length > 3 && parts.join('').length / parts.length < 1.7 && !/\d/.test(text)
  return isSpaced
    ? text.replace(/(?<=\p{L}) (?=\p{L})/gu, '')
    : text.replace(/(?<![^ ])(\p{Script=Han}(?: \p{Script=Han}){3,})(?![^ ])/gu, (run) =>
        run.replaceAll(' ', ''),
      )
}

/** Where sentences break: where several lines end, else where the page's margin begins. */
export function findEdge(pieces: Piece[], margin: number, limit = margin): number {
  const edge = Math.max(...pieces.map(({ end }) => end))
  const near = pieces.filter(({ end, size }) => end > edge - size)
  if (near.length < 2) return Math.max(edge, margin)
  // Names in a list may be as long as each other, and leave room all the same.
  return edge > limit - near[0]!.size * 6 ? edge : limit
}

/** Places under the dates of a margin come after what they are beside, as they do elsewhere. */
function marginsLast(rows: Piece[][]): Piece[][] {
  const margins = rows.flatMap(([first, ...rest]) =>
    first && rest.length > 0 && isDate(first) ? first.x : [],
  )
  const isMarginal = ({ x }: Piece) => margins.filter((one) => Math.abs(one - x) < 2).length > 1
  return rows.map((row, at) => {
    const [first, ...rest] = row
    const above = rows[at - 1]?.[0]
    if (!first || !above || !isDate(above) || Math.abs(above.x - first.x) > 2) return row
    const isPlace = first && rest.length > 0 && isMarginal(first) && !isDate(first)
    // A single letter begins a label that is spaced out: "籍    贯".
    const isLabel = first && (/[:：]/.test(first.text) || first.text.trim().length === 1)
    return isPlace && !headingOf(first.text) && !isLabel ? [...rest, first] : row
  })
}

/** How far each row stands above the next one, in heights of its letters. */
const leadingsOf = (rows: Piece[][]): number[] =>
  rows.map(([piece], at) => {
    const next = rows[at + 1]?.[0]
    return next ? (next.y - piece!.y) / next.size : Infinity
  })

/** What pieces say line by line. Sentences may go on as far as `margin`, and none beyond `limit`. */
export function linesOf(pieces: Piece[], margin = 0, limit = margin): TextLine[] {
  if (pieces.length === 0) return []
  const rows = marginsLast(rowsOf(pieces))
  const edge = findEdge(pieces, margin, limit)
  const leadings = leadingsOf(rows)
  const usual = Math.min(...leadings.filter((leading) => leading > 0.9))
  return rows
    .map((row, at) => {
      const size = Math.max(...row.map((piece) => piece.size))
      const last = row.at(-1)!
      // A date at the margin and a wide gap below end a line, but break no sentence.
      const isOver = (row.length > 1 && isDate(last)) || leadings[at]! > usual * 1.2
      const room = isOver ? Infinity : ((last.edge ?? edge) - last.end) / size
      const above = leadings[at - 1]
      const isTop = above === undefined || !Number.isFinite(usual)
      const gap = isTop ? 2 : Math.max(0, above / usual)
      const text = row.map((piece) => closeUp(piece.text)).join('\t')
      return textLine(text, { size, room, look: row[0]!.look, gap })
    })
    .filter(({ text }) => text !== '')
}
