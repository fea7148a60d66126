import { foldTables } from './page-tables'
import { findLabel } from './person'
import { headingOf } from './resume-sections'
import { isTableHead } from './table-head'
import { inPlainCharacters, type TextLine, textLine } from './text-line'

/** A run of letters on a page; `y` grows downwards. */
export interface PageText {
  text: string
  x: number
  y: number
  width: number
  size: number
  /** Names its font. */
  look?: string
}

/** Runs on one base line without a wide gap between them. */
export interface Piece extends PageText {
  end: number
}

const joined = (left: Piece, right: PageText): Piece => {
  const gap = right.x - left.end
  const space = gap > right.size * 0.2 && !left.text.endsWith(' ') ? ' ' : ''
  const end = right.x + right.width
  return { ...left, text: left.text + space + right.text, end, width: end - left.x }
}

/** A wide gap parts what stands on one line; letters spaced out one by one belong together. */
function isNear(last: Piece, run: PageText): boolean {
  const gap = (run.x - last.end) / Math.max(last.size, run.size)
  if (last.text === '•') return gap < 3
  const areLetters = run.text.trim().length === 1 && /(^|\s)\S$/.test(last.text)
  return gap < (areLetters ? 1.2 : 0.8)
}

function piecesOf(runs: PageText[]): Piece[] {
  const ordered = runs.toSorted((a, b) =>
    Math.abs(a.y - b.y) < a.size * 0.4 ? a.x - b.x : a.y - b.y,
  )
  const pieces: Piece[] = []
  for (const run of ordered) {
    const last = pieces.at(-1)
    const isSameLine = last && Math.abs(last.y - run.y) < last.size * 0.4
    if (isSameLine && isNear(last, run)) {
      pieces[pieces.length - 1] = joined(last, run)
    } else pieces.push({ ...run, end: run.x + run.width })
  }
  return pieces
}

/** Dates at the right margin, which belong to the line beside them. */
const isDate = ({ text }: Piece) => /\d{4}|至今|present/i.test(text) && text.length < 30

/** How much of a column begins, or ends, at the same place. */
function alignment(side: Piece[], edge: 'x' | 'end' = 'x'): number {
  const starts = new Map<number, number>()
  for (const piece of side) {
    const place = Math.round(piece[edge] / 4)
    starts.set(place, (starts.get(place) ?? 0) + 1)
  }
  return Math.max(...starts.values()) / side.length
}

const isContact = ({ text }: Piece) => /@|1\d{2}[ -]?\d{4}[ -]?\d{4}/.test(text)

const hasHeading = (side: Piece[]) => side.some(({ text }) => headingOf(text))

/** A column tells of something under headings of its own, however short, or only of the person. */
function isColumn(side: Piece[], all: Piece[]): boolean {
  const content = side.filter((piece) => !isDate(piece) && !headingOf(piece.text))
  const headings = side.filter(({ text }) => headingOf(text))
  if (content.length === 0 || content.length < headings.length / 2) return false
  if (headings.length > 0) return alignment(content) >= 0.25
  const isLarge = side.length >= Math.max(4, all.length * 0.1)
  return isLarge && side.some(isContact) && alignment(content) >= 0.4
}

/** Dates and places in a margin stand on one line with what they are about. */
function isMargin(side: Piece[], content: Piece[]): boolean {
  const dates = side.filter(isDate)
  const beside = dates.filter((date) =>
    content.some(({ y }) => Math.abs(y - date.y) < date.size * 0.15),
  )
  return dates.length > 1 && beside.length > dates.length * 0.7
}

/** Forms ask on the left for what stands on the right. */
const areAnswers = (side: Piece[], questions: Piece[]): boolean =>
  side.filter(({ y, size }) =>
    questions.some((one) => Math.abs(one.y - y) < size * 0.5 && findLabel(one.text)),
  ).length >
  side.length / 2

/** Dates and labels in a margin, each beside a line of its own. */
const areAllBeside = (side: Piece[], content: Piece[]): boolean =>
  side.some(isDate) &&
  side.every(({ y, size }) => content.some((one) => Math.abs(one.y - y) < size * 0.15))

function areColumns(left: Piece[], right: Piece[], all: Piece[]): boolean {
  if (areAnswers(right, left) || areAllBeside(left, right)) return false
  if (!isColumn(left, all) || !isColumn(right, all)) return false
  if (hasHeading(left) && hasHeading(right)) return true
  const isBeside = isMargin(left, right) || isMargin(right, left)
  return !isBeside && (hasHeading(left) || hasHeading(right))
}

/** How many lines a strip would part from the dates at their ends. */
const countTornDates = (left: Piece[], right: Piece[]): number =>
  right.filter(
    (date) =>
      isDate(date) &&
      left.some(({ y }) => Math.abs(y - date.y) < date.size * 0.5) &&
      !right.some(({ x, y }) => x < date.x && Math.abs(y - date.y) < date.size * 0.5),
  ).length

/** The middle of the free strip between two columns, or null. */
function findGutter(pieces: Piece[]): number | null {
  const start = Math.min(...pieces.map(({ x }) => x))
  const width = Math.max(...pieces.map(({ end }) => end)) - start
  let best: { at: number; flaws: number } | null = null
  for (let at = start + width * 0.2; at < start + width * 0.8; at += 3) {
    const crossing = pieces.filter(({ x, end }) => x < at - 3 && end > at + 3).length
    const left = pieces.filter(({ end }) => end <= at + 3)
    const right = pieces.filter(({ x }) => x >= at - 3)
    if (crossing > pieces.length * 0.08) continue
    if (!areColumns(left, right, pieces)) continue
    const flaws = crossing + countTornDates(left, right) + 1 - alignment(right)
    if (!best || flaws < best.flaws) best = { at, flaws }
  }
  return best && best.at
}

/**
 * In the tables of a form a heading stands beside the middle of what it is about. It is put before
 * that: as many lines above it as below begin to its right.
 */
function headingsFirst(rows: Piece[][]): Piece[][] {
  const ordered: Piece[][] = []
  let settled = 0
  for (const [at, row] of rows.entries()) {
    const [heading, ...rest] = row
    const isBeside = (other: Piece[] | undefined) =>
      heading !== undefined && other !== undefined && other[0]!.x >= heading.end
    let above = 0
    while (at - above > settled && isBeside(rows[at - above - 1])) above++
    const below = rows.slice(at + 1, at + 1 + above)
    const isAmong = above > 0 && below.length === above && below.every(isBeside)
    const gap = (from: number) => rows[from + 1]![0]!.y - rows[from]![0]!.y
    const before = rows[at - above - 1]?.[0]!.text ?? ''
    const isTaken = headingOf(before) && !findLabel(before)
    const isUnclaimed = at - above === settled ? settled > 0 : !isTaken
    // A heading beside the first of its lines stands further from what is above.
    const isBetween = isAmong && (isUnclaimed || gap(at - 1) < gap(at) * 1.4)
    if (heading && isBetween && headingOf(heading.text)) {
      ordered.splice(ordered.length - above, 0, [heading])
      if (rest.length > 0) ordered.push(rest)
      settled = at + 1 + above
    } else ordered.push(row)
  }
  return ordered
}

/** Where sentences break: where several lines end, else where the page's margin begins. */
function findEdge(pieces: Piece[], margin: number): number {
  const edge = Math.max(...pieces.map(({ end }) => end))
  const isReached = pieces.filter(({ end, size }) => end > edge - size).length > 1
  return isReached ? edge : Math.max(edge, margin)
}

/** Places under the dates of a margin come after what they are beside, as they do elsewhere. */
function marginsLast(rows: Piece[][]): Piece[][] {
  const margins = rows.flatMap(([first, ...rest]) =>
    first && rest.length > 0 && isDate(first) ? first.x : [],
  )
  const isMarginal = ({ x }: Piece) => margins.filter((one) => Math.abs(one - x) < 2).length > 1
  return rows.map((row) => {
    const [first, ...rest] = row
    const isPlace = first && rest.length > 0 && isMarginal(first) && !isDate(first)
    // A single letter begins a label that is spaced out: "籍    贯".
    const isLabel = first && (/[:：]/.test(first.text) || first.text.trim().length === 1)
    return isPlace && !headingOf(first.text) && !isLabel ? [...rest, first] : row
  })
}

/** What stands on one line, from left to right. */
function rowsOf(pieces: Piece[]): Piece[][] {
  const rows: Piece[][] = []
  for (const piece of pieces) {
    const row = rows.at(-1)
    if (row && Math.abs(row[0]!.y - piece.y) < row[0]!.size * 0.5) row.push(piece)
    else rows.push([piece])
  }
  return rows.map((row) => row.toSorted((a, b) => a.x - b.x))
}

/** A heading may stand behind a small picture of its own. */
const startOf = (head: Piece | undefined) => (head ? head.x - head.size * 1.5 : Infinity)

/** Small sections side by side, each under its own heading: one after the other. */
function partCards(rows: Piece[][]): { above: Piece[]; cards: Piece[][]; below: Piece[] } | null {
  const at = rows.findIndex((row) => row.length > 1 && row.every(({ text }) => headingOf(text)))
  const heads = rows[at]
  if (!heads || isTableHead(heads.map(({ text }) => text))) return null
  const next = rows.findIndex((row, index) => index > at && headingOf(row[0]!.text))
  const end = next < 0 ? rows.length : next
  const within = rows.slice(at, end).flat()
  const cards = heads.map((head, index) =>
    within.filter(({ x }) => x > startOf(head) && x < startOf(heads[index + 1])),
  )
  const isWhole = cards.flat().length === within.length && cards.every(({ length }) => length > 1)
  return isWhole ? { above: rows.slice(0, at).flat(), cards, below: rows.slice(end).flat() } : null
}

function linesOf(pieces: Piece[], margin = 0): TextLine[] {
  const rows = rowsOf(pieces)
  const parts = partCards(rows)
  if (parts) {
    const cards = parts.cards.flatMap((card) => linesOf(card))
    return [...linesOf(parts.above, margin), ...cards, ...linesOf(parts.below, margin)]
  }
  const ordered = marginsLast(headingsFirst(rows))
  const edge = findEdge(pieces, margin)
  const leadings = ordered.map((row, at) => leadingOf(row, ordered[at + 1]))
  const usual = Math.min(...leadings.filter((leading) => leading > 0.9))
  return ordered
    .map((row, at) => {
      const size = Math.max(...row.map((piece) => piece.size))
      const last = row.at(-1)!
      // A date at the margin and a wide gap below end a line, but break no sentence.
      const isOver = (row.length > 1 && isDate(last)) || leadings[at]! > usual * 1.2
      const room = isOver ? Infinity : (edge - last.end) / size
      return textLine(row.map(({ text }) => text).join('\t'), { size, room, look: row[0]!.look })
    })
    .filter(({ text }) => text !== '')
}

/** How far the next row stands below, in heights of its letters. */
const leadingOf = ([piece]: Piece[], next: Piece[] | undefined): number =>
  next ? (next[0]!.y - piece!.y) / next[0]!.size : Infinity

const OPEN_PERIOD = /(19|20)\d{2}.*[-–—~～至]\s*([a-z]{3,9}\.?)?$/i

/** A period too long for its column goes on below. */
function joinPeriods(pieces: Piece[]): Piece[] {
  const taken = new Set<Piece>()
  const joinedPieces = pieces.map((piece) => {
    if (piece.text.length > 30 || !OPEN_PERIOD.test(piece.text)) return piece
    const rest = pieces.find(
      (one) =>
        one.y > piece.y + 1 &&
        one.y < piece.y + piece.size * 2.5 &&
        (Math.abs(one.x - piece.x) < 3 || Math.abs(one.end - piece.end) < 3) &&
        /^((19|20)\d{2}|至今|present)/i.test(one.text),
    )
    if (!rest) return piece
    taken.add(rest)
    return { ...piece, text: `${piece.text} ${rest.text}` }
  })
  return joinedPieces.filter((_, at) => !taken.has(pieces[at]!))
}

/** What stands above two columns, in each of them, and below. A page without columns is all above. */
interface PageLayout {
  above: Piece[]
  columns: [Piece[], Piece[]] | null
  below: Piece[]
}

const PAGE_NUMBER = /(^|\s|·)(第\s*\d+\s*页|page \d+)[^。，]{0,10}$/i
/** Browsers print the time and the page's title above a page, its address and number below it. */
const isPrintMark = (row: Piece[]) =>
  /^(https?:\/\/\S+\s+)?\d{1,2}\s*\/\s*\d{1,2}$|^\d{1,4}\/\d{1,2}\/\d{1,4},? ?(上午|下午)?\d{1,2}:\d{2}\b/.test(
    row.map(({ text }) => text.trim()).join(' '),
  )
const isContent = ({ text }: Piece) => text.length > 40 || !PAGE_NUMBER.test(text)

/** A long address may stick out of its column. */
function partAt(gutter: number, pieces: Piece[]): [Piece[], Piece[]] {
  const left = pieces.filter(({ end, width }) => end - gutter <= Math.max(3, width / 4))
  return [left, pieces.filter((piece) => piece.x >= gutter - 3 && !left.includes(piece))]
}

/** A page laid on its side has room for a third column. */
function linesOfColumn(pieces: Piece[]): TextLine[] {
  const gutter = pieces.filter(({ text }) => headingOf(text)).length > 2 ? findGutter(pieces) : null
  if (gutter === null) return linesOf(pieces)
  const [first, ...others] = partAt(gutter, pieces).map((part) => linesOf(part))
  return [
    ...first!,
    ...others.flatMap(([top, ...rest]) => [{ ...top!, opensColumn: true }, ...rest]),
  ]
}

function layOut(runs: PageText[]): PageLayout {
  const written = runs
    .map((run) => ({ ...run, text: inPlainCharacters(run.text) }))
    .filter(({ text }) => text.trim() !== '')
  const rows = rowsOf(joinPeriods(piecesOf(written))).filter((row) => !isPrintMark(row))
  const pieces = foldTables(rows).flat().filter(isContent)
  // What stands above all headings is read line by line: a name and how to reach the person.
  const headings = pieces.filter(({ text }) => headingOf(text))
  const top = Math.min(...headings.map(({ y, size }) => y - size / 2))
  const body = pieces.filter(({ y }) => y >= top)
  const gutter = body.length > 0 ? findGutter(body) : null
  if (gutter === null) return { above: pieces, columns: null, below: [] }
  const [left, right] = partAt(gutter, body)
  return {
    above: pieces.filter(({ y }) => y < top),
    columns: [left, right],
    below: body.filter((piece) => !left.includes(piece) && !right.includes(piece)),
  }
}

/**
 * Columns go on over the pages: the left one is read to its end, then the right one. Text reaches as
 * close to the right edge of the page as to the left one, where `width` tells that of the page.
 */
export function linesOfPages(pages: PageText[][], width = 0): TextLine[] {
  const groups: PageLayout[][] = []
  for (const page of pages.map(layOut)) {
    const group = groups.at(-1)
    if (group?.[0]!.columns && page.columns) group.push(page)
    else groups.push([page])
  }
  return groups.flatMap((group) => {
    const column = (side: 0 | 1) =>
      group.flatMap(({ columns }) => linesOfColumn(columns?.[side] ?? []))
    const [first, ...right] = column(1)
    const across = (pieces: Piece[]) =>
      linesOf(pieces, width - Math.min(...pieces.map(({ x }) => x)))
    return [
      ...group.flatMap(({ above }) => across(above)),
      ...column(0),
      ...(first ? [{ ...first, opensColumn: true }, ...right] : []),
      ...group.flatMap(({ below }) => across(below)),
    ]
  })
}
