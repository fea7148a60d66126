import { joinLines, textLine } from '@/platform/server/resumes/text-line'
import { lookOf } from './grid'
import { isDate, type Piece, rowsOf } from './page-text'
import { type Box, isUpright } from './shapes'

/** Tables as their rules draw them: each cell is read by itself, whatever it says. */

const NEAR = 2.5
/** In letters: longer texts take lines of their own. */
const SHORT = 45

interface Cell extends Box {
  pieces: Piece[]
}

/** Which edges of a rule tell where it stands, and from where to where it goes. */
const UPRIGHT = { place: 'x', from: 'y', to: 'bottom' } as const
const LEVEL = { place: 'y', from: 'x', to: 'end' } as const

/** Rules of one line that touch are one. */
function joinRules(rules: Box[], { place, from, to }: typeof UPRIGHT | typeof LEVEL): Box[] {
  const joined: Box[] = []
  for (const rule of rules.toSorted((a, b) => a[place] - b[place] || a[from] - b[from])) {
    const last = joined.findLast(
      (one) =>
        Math.abs(one[place] - rule[place]) < NEAR &&
        rule[from] <= one[to] + NEAR &&
        rule[to] >= one[from] - NEAR,
    )
    if (last) {
      last[from] = Math.min(last[from], rule[from])
      last[to] = Math.max(last[to], rule[to])
    } else joined.push({ ...rule })
  }
  return joined
}

/** The four rules around a piece, as far as there are any. */
function frameOf(piece: Piece, upright: Box[], level: Box[]): Box {
  const middle = piece.y - piece.size * 0.35
  const sides = upright
    .filter(({ y, bottom }) => y <= middle + NEAR && bottom >= middle - NEAR)
    .map(({ x }) => x)
  const x = Math.max(...sides.filter((side) => side <= piece.x + NEAR))
  const end = Math.min(...sides.filter((side) => side > piece.x + NEAR))
  // A rule below a heading closes no cell: it stops before the edges.
  const across = level
    .filter((rule) => rule.x <= x + NEAR && rule.end >= end - NEAR)
    .map((rule) => rule.y)
  const y = Math.max(...across.filter((one) => one <= middle))
  return { x, end, y, bottom: Math.min(...across.filter((one) => one > middle)) }
}

function cellsOf(pieces: Piece[], rules: Box[]): Cell[] {
  const upright = joinRules(rules.filter(isUpright), UPRIGHT)
  const level = joinRules(
    rules.filter((rule) => !isUpright(rule)),
    LEVEL,
  )
  const cells = new Map<string, Cell>()
  for (const piece of pieces) {
    const frame = frameOf(piece, upright, level)
    const edges = [frame.x, frame.end, frame.y, frame.bottom]
    if (!edges.every(Number.isFinite)) continue
    const key = edges.map(Math.round).join(' ')
    const cell = cells.get(key) ?? { ...frame, pieces: [] }
    cells.set(key, cell)
    cell.pieces.push(piece)
  }
  return [...cells.values()]
}

/** "教育" above "经历", as forms have it at their left edge. */
const isHeading = (lines: string[]) =>
  lines.length > 1 && lines.length < 4 && lines.every((text) => /^\p{Script=Han}{1,4}$/u.test(text))

/** What a cell says: its lines go on where they reach its edge. */
function textsOf({ pieces, x, end }: Cell, left: number): string[] {
  const lines = rowsOf(pieces.toSorted((a, b) => a.y - b.y)).map((row) => {
    const last = row.at(-1)!
    const isItem = /^[•·]/.test(row[0]!.text)
    // A date at the margin breaks no sentence.
    const isOver = row.length > 1 && isDate(last)
    const room = isOver ? Infinity : (end - last.end) / last.size - 0.4
    const line = textLine(row.map(({ text }) => text).join(' '), { room })
    return { ...line, text: isItem ? `• ${line.text}` : line.text, isItem }
  })
  const isDownwards = lines.length > 1 && lines.every(({ text }) => /^\p{Script=Han}$/u.test(text))
  const texts = lines.map(({ text }) => text)
  if (isDownwards || (x < left + NEAR && isHeading(texts))) return [texts.join('')]
  return joinLines(lines).split('\n').filter(Boolean)
}

/** A card is one cell; a table has several beside each other, more than once. */
const isTable = (cells: Cell[]) =>
  cells.filter((cell) =>
    cells.some(
      (other) =>
        other !== cell &&
        Math.abs(other.x - cell.end) < NEAR &&
        other.y < cell.bottom - NEAR &&
        other.bottom > cell.y + NEAR,
    ),
  ).length > 2

/** Boxes set close to each other are no table when each of them has a heading of its own. */
function areCards(cells: Cell[]): boolean {
  const headed = cells.flatMap(({ pieces }) => {
    const [[first, ...beside] = [], ...below] = rowsOf(pieces.toSorted((a, b) => a.y - b.y))
    const isAlone = first && beside.length === 0 && below.length > 0
    const isOwn = isAlone && below[0]!.every((piece) => lookOf(piece) !== lookOf(first))
    return isOwn ? [lookOf(first)] : []
  })
  return headed.length > cells.length / 2 && new Set(headed).size === 1
}

/** Cells in the order of rows, from left to right. */
function inOrder(cells: Cell[]): Cell[] {
  const tops = cells.map(({ y }) => y).toSorted((a, b) => a - b)
  const rowOf = ({ y }: Cell) => tops.find((top) => top > y - NEAR * 2)!
  return cells.toSorted((a, b) => rowOf(a) - rowOf(b) || a.x - b.x)
}

interface Line {
  texts: string[]
  like: Piece
}

/** Short cells of one row share a line; what a longer one says takes lines of its own. */
function linesOfCells(cells: Cell[]): Line[] {
  const lines: Line[] = []
  const left = Math.min(...cells.map(({ x }) => x))
  const said = new Map(cells.map((cell) => [cell, textsOf(cell, left)]))
  const isShort = (texts: string[]) => texts.length === 1 && texts[0]!.length <= SHORT
  for (const cell of inOrder(cells)) {
    const texts = said.get(cell)!
    // Cells between them may be empty.
    const [before] = cells
      .filter(
        (other) =>
          other.end < cell.x + NEAR &&
          Math.abs(other.y - cell.y) < NEAR &&
          Math.abs(other.bottom - cell.bottom) < NEAR,
      )
      .toSorted((a, b) => b.end - a.end)
    const last = lines.at(-1)
    const beside = before && said.get(before)!
    const isOpen = beside && isShort(beside) && last?.texts.at(-1) === beside[0]
    if (isOpen && isShort(texts)) last!.texts.push(texts[0]!)
    else lines.push(...texts.map((text) => ({ texts: [text], like: cell.pieces[0]! })))
  }
  return lines
}

const touch = (one: Cell, other: Cell) =>
  one.x < other.end + NEAR &&
  other.x < one.end + NEAR &&
  one.y < other.bottom + NEAR &&
  other.y < one.bottom + NEAR

/** Cells that touch each other make one table. */
function tablesOf(cells: Cell[]): Cell[][] {
  const tables: Cell[][] = []
  for (const cell of cells) {
    const near = tables.filter((table) => table.some((one) => touch(one, cell)))
    for (const table of near) tables.splice(tables.indexOf(table), 1)
    tables.push([...near.flat(), cell])
  }
  return tables.filter((table) => isTable(table) && !areCards(table))
}

/** What a table says, row by row between its top and its bottom. */
function unfold(cells: Cell[]): Piece[] {
  const start = Math.min(...cells.map(({ x }) => x)) + 4
  const tableEnd = Math.max(...cells.map(({ end }) => end))
  const top = Math.min(...cells.map(({ y }) => y))
  const lines = linesOfCells(cells)
  const step = (Math.max(...cells.map(({ bottom }) => bottom)) - top) / (lines.length + 1)
  return lines.flatMap(({ texts, like }, at) =>
    texts.map((text, index): Piece => {
      const x = start + index * 70
      const y = top + step * (at + 1)
      const size = Math.min(like.size, step * 0.9)
      return { ...like, text, x, end: x + 60, width: 60, y, size, tableEnd }
    }),
  )
}

/** Pieces that stand in tables, put where they are read in the order of rows and cells. */
export function unfoldTables(pieces: Piece[], rules: Box[]): Piece[] {
  const tables = tablesOf(cellsOf(pieces, rules))
  if (tables.length === 0) return pieces
  const inside = new Set(tables.flat().flatMap((cell) => cell.pieces))
  const outside = pieces.filter((piece) => !inside.has(piece))
  return [...outside, ...tables.flatMap(unfold)].toSorted((a, b) => a.y - b.y || a.x - b.x)
}
