import type { NamedLine } from '@/platform/server/resumes/naming/name-lines'
import { findPeriod } from '@/platform/server/resumes/period'
import { isDate, type Piece, rowsOf } from './page-text'
import { isLeftOf, type Way } from './ways'

/** What speaks for one way of reading a page or against it, each between 0 and 1. */
export type WaySigns = Record<string, number>

const share = (part: number, whole: number) => (whole > 0 ? part / whole : 0)
const shareOf = <T>(list: T[], is: (one: T) => boolean) =>
  share(list.filter(is).length, list.length)

interface Sides {
  left: Piece[]
  right: Piece[]
  rows: { across: number; left: number; right: number }
  /** Rows with something on either side, on one base line to a hair: they were written as one line. */
  exact: number
}

function sidesAt(pages: Piece[][], at: number): Sides {
  const sides: Sides = { left: [], right: [], rows: { across: 0, left: 0, right: 0 }, exact: 0 }
  const { begins, fits } = isLeftOf(at)
  const isAcross = (piece: Piece) => begins(piece) && !fits(piece)
  for (const row of pages.flatMap((pieces) => rowsOf(pieces.toSorted((a, b) => a.y - b.y)))) {
    if (row.some(isAcross)) {
      sides.rows.across++
      continue
    }
    const left = row.filter(({ x }) => x < at - 2)
    const right = row.filter(({ x }) => x >= at - 2)
    sides.left.push(...left)
    sides.right.push(...right)
    sides.rows.left += Number(left.length > 0)
    sides.rows.right += Number(right.length > 0)
    const isExact = ({ y, size }: Piece) =>
      right.some((other) => Math.abs(y - other.y) < size * 0.08)
    sides.exact += Number(left.some(isExact))
  }
  return sides
}

/** How many pieces share the place where most of them begin or end. */
function alignment(pieces: Piece[], edge: 'x' | 'end'): number {
  const counts = new Map<number, number>()
  for (const piece of pieces) {
    const place = Math.round(piece[edge] / 3)
    counts.set(place, (counts.get(place) ?? 0) + 1)
  }
  return share(Math.max(0, ...counts.values()), pieces.length)
}

const isShort = ({ text }: Piece) => text.length < 12

/** How the two sides of a page look. */
function signsOfPlace(pages: Piece[][], { at, kind }: Way): WaySigns {
  if (kind === 'across') return {}
  const { left, right, rows, exact } = sidesAt(pages, at)
  const sizes = [...left, ...right].map(({ size }) => size).toSorted((a, b) => a - b)
  const size = sizes[Math.floor(sizes.length / 2)] ?? 10
  const edge = Math.max(0, ...left.filter(({ end }) => end <= at + 3).map(({ end }) => end))
  const start = Math.min(Infinity, ...right.map(({ x }) => x))
  const signs: WaySigns = {
    across: share(rows.across, rows.across + Math.max(rows.left, rows.right)),
    besideLeft: share(exact, rows.left),
    besideRight: share(exact, rows.right),
    datesRight: shareOf(right, isDate),
    datesLeft: shareOf(left, isDate),
    shortRight: shareOf(right, isShort),
    shortLeft: shareOf(left, isShort),
    startsRight: alignment(right, 'x'),
    endsRight: alignment(right, 'end'),
    white: Math.min(1, Math.max(0, start - edge) / size / 5),
    fullLeft: shareOf(left, ({ end, width }) => width > size * 6 && edge - end < size * 1.5),
    fewLeft: share(left.length, left.length + right.length),
  }
  return Object.fromEntries(
    Object.entries(signs).map(([name, value]) => [`${kind} ${name}`, value]),
  )
}

/** The first lines of an entry tell when it was. */
function isDated(named: NamedLine[], at: number): boolean {
  const head = named.slice(at, at + 4)
  const below = head.findIndex(({ role }, index) => index > 0 && role !== 'h')
  return head.slice(0, below < 0 ? 4 : below).some(({ line }) => findPeriod(line.text))
}

const CONTACT = /@[\w-]+\.|1[3-9]\d[ -]?\d{4}[ -]?\d{4}/

/** Whether a reading makes sense as a whole. */
function signsOfSense(named: NamedLine[], sure: number): WaySigns {
  const count = (is: (one: NamedLine, next: NamedLine | undefined, at: number) => boolean) =>
    named.filter((one, at) => is(one, named[at + 1], at)).length
  const runs = count(({ section }, _, at) => section !== named[at - 1]?.section)
  const kinds = new Set(named.map(({ section }) => section)).size
  const headings = count(({ role }) => role === 'H')
  const idle = count(
    ({ role, section }, next) =>
      role === 'H' && (!next || (next.role === 'H' && next.section !== section)),
  )
  const heads = count(({ role }) => role === 'b')
  const dated = count(({ role }, _, at) => role === 'b' && isDated(named, at))
  const lost = count(
    ({ role, line: { text } }) => role === 't' && findPeriod(text) !== null && text.length < 40,
  )
  const stray = count(({ section, line }) => section !== 'person' && CONTACT.test(line.text))
  const torn = count(({ line }, next) => /[，、,]$/.test(line.text) && (next?.role ?? 'H') !== 't')
  const tabbed = count(({ role, line }) => role === 't' && line.text.includes('\t'))
  // Nothing happens at two times.
  const doubled = count(({ line }) => line.text.split('\t').filter(findPeriod).length > 1)
  // Headings that were written beside their text seem to begin its lines.
  const inline = count(({ role }) => role === 'x')
  const letters = (some: NamedLine[]) => some.reduce((sum, { line }) => sum + line.text.length, 0)
  return {
    doubled: Math.min(1, doubled / 3),
    headLetters: share(letters(named.filter(({ role }) => role === 'H')), letters(named)),
    runs: Math.min(1, share(runs - kinds, named.length) * 5),
    idle: share(idle, headings),
    inline: Math.min(1, inline / 8),
    headings: Math.min(1, headings / 12),
    headingShare: share(headings, named.length),
    undated: share(heads - dated, heads),
    lost: Math.min(1, share(lost, named.length) * 5),
    stray: Math.min(1, stray / 3),
    torn: Math.min(1, torn / 3),
    tabbed: share(tabbed, named.length),
    unsure: Math.min(1, -sure / named.length),
  }
}

export const signsOfWay = (
  pages: Piece[][],
  way: Way,
  named: NamedLine[],
  sure: number,
): WaySigns => ({ [way.kind]: 1, ...signsOfPlace(pages, way), ...signsOfSense(named, sure) })
