import { headingOf } from '@/platform/server/resumes/headings'
import { nameLines, surenessOf } from '@/platform/server/resumes/naming/name-lines'
import written from '@/platform/server/resumes/naming/weights/ways.json?raw'
import { isPlace } from '@/platform/server/resumes/places'
import type { TextLine } from '@/platform/server/resumes/text-line'
import { joinBrokenTitles } from './broken-titles'
import { linesInWay } from './lines-in-way'
import { piecesOfPage } from './page-pieces'
import { isDate, type Piece } from './page-text'
import type { Page } from './read-pages'
import { signsOfWay, type WaySigns } from './way-signs'
import { type Way, waysToRead, waysWithMore } from './ways'

/** A score, or which sign is asked, the limit, and what follows for less and for more. */
export type Tree = number | [sign: number, limit: number, less: Tree, more: Tree]

export interface Judges {
  /** Of the signs. */
  names: string[]
  trees: Tree[]
}

export function follow(tree: Tree, signs: ArrayLike<number>): number {
  let part = tree
  while (typeof part !== 'number') part = signs[part[0]]! <= part[1] ? part[2] : part[3]
  return part
}

let judges: Judges | undefined

function scoreOf(signs: WaySigns): number {
  judges ??= JSON.parse(written) as Judges
  const known = judges.names.map((name) => signs[name] ?? -1)
  return judges.trees.reduce<number>((sum, tree) => sum + follow(tree, known), 0)
}

/** "90%" or "★★★☆☆" beside a skill. */
const isMark = (text: string) => /^(\d{1,3} ?%|[★☆●○■□ ]+)$/.test(text)

const endedByMark = (line: TextLine): TextLine =>
  isMark(/\t([^\t]+)$/.exec(line.text)?.[1] ?? '') ? { ...line, room: Infinity } : line

/** Dates, places and marks at the margin of a column belong to the lines that they end. */
function isMargin(pieces: Piece[], { at, kind, third }: Way): boolean {
  const isEnd = (piece: Piece) => isDate(piece) || isPlace(piece.text) || isMark(piece.text)
  const between = pieces.filter(({ x }) => x >= at - 2 && x < (third ?? at) - 2)
  const last = pieces.filter(({ x }) => x >= (third ?? at) - 2)
  return kind !== 'across' && (last.every(isEnd) || (between.length > 0 && between.every(isEnd)))
}

/** So do those at the left, where each of them stands beside a line. */
function isDated(pieces: Piece[], { at, kind }: Way): boolean {
  const left = pieces.filter(({ x }) => x < at - 2)
  const dates = left.filter(isDate)
  const isBeside = ({ y, size }: Piece) =>
    pieces.some((other) => other.x >= at - 2 && Math.abs(other.y - y) < size * 0.1)
  return kind !== 'across' && dates.length * 2 > left.length && dates.every(isBeside)
}

/** Headings alone make no column: they belong to what stands beside them. */
function areHeadings(pieces: Piece[], { at, kind }: Way): boolean {
  const left = pieces.filter(({ x }) => x < at - 2)
  const headings = left.filter(({ text }) => headingOf(text)).length
  return kind === 'columns' && headings > 2 && headings > left.length * 0.6
}

const isLevel = (one: Piece, other: Piece) => Math.abs(other.y - one.y) < one.size * 0.5

/** A margin of headings, each of them on a line with what it heads: nobody reads that straight across. */
function headsMargin(pieces: Piece[], { at, kind }: Way): boolean {
  const left = pieces.filter(({ x }) => x < at - 2)
  const headings = left.filter(({ text }) => headingOf(text))
  const isBeside = (one: Piece) => pieces.some((other) => other.x >= at - 2 && isLevel(one, other))
  const beside = headings.filter(isBeside).length
  return kind === 'beside' && beside > 3 && beside > left.length * 0.4
}

/** Headings in the same letters on both sides, at the edge of the right one: each side is read by itself. */
function headsColumns(pages: Piece[][], { at, kind }: Way): boolean {
  const isLeft = ({ x }: Piece) => x < at - 2
  // Beside other things on its side a word says of which kind they are.
  const isBeside = (one: Piece) => (other: Piece) =>
    other !== one && isLeft(other) === isLeft(one) && isLevel(one, other)
  const headings = pages.flatMap((pieces) =>
    pieces.filter((one) => headingOf(one.text) && !pieces.some(isBeside(one))),
  )
  const right = headings.filter(({ x }) => Math.abs(x - at - 4) < 3)
  const isAlike = ({ size }: Piece) => right.some((other) => Math.abs(other.size - size) < 0.5)
  const left = headings.filter((piece) => piece.x < at - 60 && isAlike(piece))
  const isMany = (some: Piece[]) => new Set(some.map(({ text }) => text)).size > 2
  return kind === 'columns' && isMany(left) && isMany(right)
}

interface Reading {
  way: Way
  lines: TextLine[]
  score: number
}

const bestOf = (readings: Reading[]) => readings.toSorted((a, b) => b.score - a.score)[0]!

/** Three columns are rare: they have to make more sense than two by as much. */
const CLEARLY = 0.5

/** Reads pages in every way that their white space allows, and keeps what makes most sense. */
export function linesOfPages(pages: Page[]): TextLine[] {
  const pieces = pages.map((page) => joinBrokenTitles(piecesOfPage(page)))
  const all = pieces.flat()
  const isPossible = (way: Way) =>
    ![isMargin, isDated, areHeadings].some((isOther) => isOther(all, way))
  const possible = waysToRead(pieces).filter(isPossible)
  const isHeadedBeside = possible.some((way) => headsMargin(all, way))
  const areHeaded = possible.some((way) => headsColumns(pieces, way))
  const ways = possible.filter(({ kind }) =>
    areHeaded ? kind === 'columns' : !isHeadedBeside || kind !== 'across',
  )
  const read = (way: Way): Reading => {
    const lines = linesInWay(pieces, way, pages[0]?.width ?? 0).map(endedByMark)
    const sure = surenessOf(lines)
    return { way, lines, score: scoreOf(signsOfWay(pieces, way, nameLines(lines), sure)) }
  }
  const best = bestOf(ways.map(read))
  const more = waysWithMore(pieces, best.way)
    .filter((way) => !isMargin(all, way))
    .map(read)
  const [finer] = more.filter(({ score }) => score > best.score + CLEARLY)
  return finer ? bestOf(more).lines : best.lines
}
