import { inPlainCharacters } from '@/platform/server/resumes/text-line'
import { type Piece, piecesOf, rowsOf } from './page-text'
import type { Page } from './read-pages'
import { unfoldTables } from './ruled-tables'
import { joinWrappedCells } from './wrapped-cells'

const OPEN_PERIOD = /(19|20)\d{2}.*[-–—~～至]\s*([a-z]{3,9}\.?)?$/i

/** The end of a period that is too long for its column. */
const restOf = (period: Piece, pieces: Piece[]) =>
  pieces.find(
    (one) =>
      one.y > period.y + 1 &&
      one.y < period.y + period.size * 2.5 &&
      (Math.abs(one.x - period.x) < 3 || Math.abs(one.end - period.end) < 3) &&
      /^((19|20)\d{2}|至今|present)/i.test(one.text),
  )

function joinPeriods(pieces: Piece[]): Piece[] {
  const taken = new Set<Piece>()
  const joined = pieces.map((piece) => {
    const isOpen = piece.text.length <= 30 && OPEN_PERIOD.test(piece.text)
    const rest = isOpen ? restOf(piece, pieces) : undefined
    if (!rest) return piece
    taken.add(rest)
    return { ...piece, text: `${piece.text} ${rest.text}` }
  })
  return joined.filter((_, at) => !taken.has(pieces[at]!))
}

const PAGE_NUMBER = /(^|\s|·)(第\s*\d+\s*页|page \d+)[^。，]{0,10}$/i
const isContent = ({ text }: Piece) => text.length > 40 || !PAGE_NUMBER.test(text)

/** Browsers print the time and the page's title above a page, its address and number below it. */
const isPrintMark = (row: Piece[]) =>
  /^(https?:\/\/\S+\s+)?\d{1,2}\s*\/\s*\d{1,2}$|^\d{1,4}\/\d{1,2}\/\d{1,4},? ?(上午|下午)?\d{1,2}:\d{2}\b/.test(
    row.map(({ text }) => text.trim()).join(' '),
  )

/** What a page says, without what was printed around it. */
export function piecesOfPage({ texts, rules }: Page): Piece[] {
  const written = texts
    .map((run) => ({ ...run, text: inPlainCharacters(run.text) }))
    .filter(({ text }) => text.trim() !== '')
  const rows = rowsOf(joinPeriods(piecesOf(written))).filter((row) => !isPrintMark(row))
  return unfoldTables(joinWrappedCells(rows).flat().filter(isContent), rules)
}
