import { inPlainCharacters } from '@/platform/server/resumes/text-line'
import { unfoldColumns } from './headed-columns'
import { type PageText, type Piece, piecesOf, rowsOf } from './page-text'
import type { Page } from './read-pages'
import { unfoldTables } from './ruled-tables'
import { joinStackedDates } from './stacked-periods'
import { joinWrappedCells } from './wrapped-cells'

const OPEN_PERIOD = /(19|20)\d{2}.*[-–—~～至]\s*([a-z]{3,9}\.?)?$/i
const START = /^(19|20)\d{2}(\s*[./年-]\s*\d{1,2}月?|年)?$/
const END = /^((19|20)\d{2}|至今|present)/i
/** "~ 2026/06", or the dash alone on a line between two dates. */
const DASHED_END = /^[-–—~～至到]+\s*((19|20)\d{2}.{0,6}|至?今|现在|present)?$/i

/** What a period that is too long for its column goes on with. */
function restOf(period: Piece, pieces: Piece[]): Piece | undefined {
  const isOpen = period.text.length <= 30 && OPEN_PERIOD.test(period.text)
  const rest = isOpen ? END : START.test(period.text) ? DASHED_END : undefined
  if (!rest) return undefined
  return pieces.find(
    (one) =>
      one.y > period.y + 1 &&
      one.y < period.y + period.size * 2.5 &&
      one.x < period.end &&
      one.end > period.x &&
      rest.test(one.text),
  )
}

function joinPeriods(pieces: Piece[]): Piece[] {
  const taken = new Set<Piece>()
  const joined = pieces.map((piece) => {
    let text = piece.text
    for (let rest = restOf(piece, pieces); rest; rest = restOf({ ...rest, text }, pieces)) {
      taken.add(rest)
      text += ` ${rest.text}`
    }
    return { ...piece, text }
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

const LETTER = String.raw`[\p{Script=Han}，。、；：！？（）《》“”]`
const SPACED = new RegExp(`^${LETTER}+(?: ${LETTER}+)+$`, 'u')

/** Letters set a little apart to fill their line are no words by themselves. */
function withoutSpacing(run: PageText): PageText {
  if (!SPACED.test(run.text)) return run
  const parts = run.text.split(' ')
  const letters = parts.join('')
  const gap = (run.width / run.size - letters.length) / (parts.length - 1)
  return gap < 0.22 ? { ...run, text: letters } : run
}

/** What a page says, without what was printed around it. */
export function piecesOfPage({ texts, rules, width }: Page): Piece[] {
  const written = texts
    .map((run) => withoutSpacing({ ...run, text: inPlainCharacters(run.text) }))
    .filter(({ text }) => text.trim() !== '')
  const rows = rowsOf(joinStackedDates(joinPeriods(piecesOf(written, rules)))).filter(
    (row) => !isPrintMark(row),
  )
  const pieces = joinWrappedCells(rows).flat().filter(isContent)
  return unfoldColumns(unfoldTables(pieces, rules), width)
}
