import { type Box, isUpright } from './shapes'

/** A run of letters on a page; `y` grows downwards. */
export interface PageText {
  text: string
  x: number
  y: number
  width: number
  size: number
  /** Names its weight, and its colour where it is not the usual one. */
  look?: string
}

/** Runs on one base line without a wide gap between them. */
export interface Piece extends PageText {
  end: number
  /** Where the table ends that it was taken from, which is read as a whole. */
  tableEnd?: number
  /** Where the column ends that it was taken from. */
  edge?: number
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
  // Beside a line, but before it.
  if (run.x < last.x - last.size) return false
  if (last.text === '•') return gap < 3
  const areLetters = run.text.trim().length === 1 && /(^|\s)\S$/.test(last.text)
  return gap < (areLetters ? 1.2 : 0.8)
}

/** What a cell says ends at its edge, however near the next one begins. */
function areParted(last: Piece, run: PageText, rules: Box[]): boolean {
  const middle = run.y - run.size * 0.35
  return rules.some(
    ({ x, y, bottom }) => x > last.end - 1 && x < run.x + 1 && y < middle && bottom > middle,
  )
}

export function piecesOf(runs: PageText[], rules: Box[] = []): Piece[] {
  const upright = rules.filter(isUpright)
  const ordered = runs.toSorted((a, b) =>
    Math.abs(a.y - b.y) < a.size * 0.4 ? a.x - b.x : a.y - b.y,
  )
  const pieces: Piece[] = []
  for (const run of ordered) {
    const last = pieces.at(-1)
    const isSameLine = last && Math.abs(last.y - run.y) < last.size * 0.4
    if (isSameLine && isNear(last, run) && !areParted(last, run, upright)) {
      pieces[pieces.length - 1] = joined(last, run)
    } else pieces.push({ ...run, end: run.x + run.width })
  }
  return pieces
}

/** What stands on one line, from left to right. */
export function rowsOf(pieces: Piece[]): Piece[][] {
  const rows: Piece[][] = []
  for (const piece of pieces) {
    const row = rows.at(-1)
    if (row && Math.abs(row[0]!.y - piece.y) < row[0]!.size * 0.5) row.push(piece)
    else rows.push([piece])
  }
  return rows.map((row) => row.toSorted((a, b) => a.x - b.x))
}

export const startOf = (pieces: Piece[]) => Math.min(...pieces.map(({ x }) => x))

/** Dates at the right margin, which belong to the line beside them. */
export const isDate = ({ text }: Piece) =>
  /(?<!\d)(?:19|20)\d{2}(?!\d{3})|至今|present/i.test(text) && text.length < 30
