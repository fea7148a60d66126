import type { PageText } from '@/platform/server/resumes/pages/page-text'
import type { Page } from '@/platform/server/resumes/pages/read-pages'
import type { Way } from '@/platform/server/resumes/pages/ways'
import { createDice, type Dice, type Random } from './dice'
import { roomOf } from './line-breaks'
import type { Column, MadeLine } from './made-line'
import { makeResume } from './make-resume'

/** A made résumé as a page of which is known how it is to be read. */
export interface MadePage extends Page {
  way: Way
  made: MadeLine[]
}

const widthOf = (text: string, size: number) => roomOf(text) * size

/** Where a page's lines may stand. */
interface Frame {
  kind: Way['kind']
  width: number
  margin: number
  /** Where the first column ends, and the second begins. */
  split: number
  right: number
  size: number
  /** A line of time down the middle: what happened on one side of it, when on the other. */
  isZigzag: boolean
}

function makeFrame({ chance, pick }: Dice): Frame {
  const kind = pick(['across', 'across', 'columns', 'columns', 'beside'] as const)
  const [width, margin] = [595, pick([28, 36, 45, 57])]
  const shares = {
    across: [0],
    columns: [0.28, 0.32, 0.35, 0.4, 0.5, 0.6, 0.65, 0.7],
    beside: [0.14, 0.18, 0.2],
  }
  const split = margin + (width - 2 * margin) * pick(shares[kind])
  const right = split + pick([14, 18, 24, 32])
  const isZigzag = kind === 'across' && chance(0.07)
  return { kind, width, margin, split, right, size: pick([9, 10, 10.5]), isZigzag }
}

/** How many letters fit on the lines of each column. */
function columnsOf({ kind, width, margin, split, right, size, isZigzag }: Frame) {
  const lettersIn = (room: number) => Math.floor(room / size) - 1
  if (isZigzag) return { left: 0, right: lettersIn(width / 2 - margin - 10), isTimeline: true }
  if (kind === 'across') return { left: 0, right: lettersIn(width - 2 * margin) }
  const left = kind === 'columns' ? lettersIn(split - margin) : 0
  return { left, right: lettersIn(width - margin - right) }
}

const isPeriodFirst = (text: string) =>
  text.length < 26 && /^(\D{0,2}(19|20)?\d{2}[./年-]|[A-Z][a-z]{2} (19|20)\d{2})/.test(text)
const isDated = (text: string) => text.length < 26 && /(19|20)\d{2}|至今|\d\d\.\d\d/.test(text)
const isExperience = ({ section }: MadeLine) =>
  ['edu', 'work', 'project', 'campus', 'honor'].includes(section)
const isAboutPerson = ({ section }: MadeLine) => section === 'person' || section === 'wish'

/** How a template sets its lines. */
function makeStyle(dice: Dice, { kind }: Frame) {
  const { chance, pick } = dice
  const areDatesLeft = chance(0.3)
  return {
    leading: pick([1.35, 1.5, 1.7, 1.9]),
    stops: pick([
      [0.35, 0.65, 0.85],
      [0.4, 0.7, 0.9],
      [0.3, 0.55, 0.8],
    ]),
    areDatesLeft,
    /** Dates in a margin of their own, and all else beside them. */
    margin: areDatesLeft && chance(0.7) ? pick([0.16, 0.2, 0.24]) : 0,
    isCentred: kind !== 'beside' && chance(0.2),
    isTopCentred: chance(0.35),
    isBulleted: chance(0.7),
  }
}
type Style = ReturnType<typeof makeStyle>

/** Sets the cells of a line between two edges. */
function setLine(
  { chance }: Dice,
  style: Style,
  made: MadeLine,
  [from, to]: [number, number],
  y: number,
  size: number,
): PageText[] {
  const { line, role } = made
  const room = to - from
  const look = line.look ?? ''
  const cells = line.text.split('\t')
  const isHeading = role === 'H'
  const isBody = isExperience(made) && !isHeading && !isPeriodFirst(cells[0]!)
  const margin = isExperience(made) ? style.margin * room : 0
  const isListed = line.isItem && style.isBulleted
  const start = from + (isBody ? margin : 0) + (isListed ? size * 1.2 : 0)
  const bullet = { text: '•', x: from + margin, y, width: size * 0.4, size, look }
  const isCentred =
    cells.length === 1 &&
    ((isHeading && style.isCentred) || (isAboutPerson(made) && style.isTopCentred))
  const isInMargin = style.areDatesLeft && isPeriodFirst(cells[0]!)

  const placeOf = (cell: string, at: number, width: number) => {
    if (isCentred) return Math.max(from, from + (room - width) / 2)
    if (at === 0) return start
    const isLast = at === cells.length - 1
    if (isLast && (isDated(cell) || chance(0.3))) return to - width
    if (isInMargin && at === 1) return from + room * (style.margin || 0.24)
    return from + room * (style.stops[at - 1] ?? 0.9)
  }
  let end = from
  const texts = cells.map((text, at): PageText => {
    const width = widthOf(text, size)
    const place = placeOf(text, at, width)
    const x = at > 0 && place < end + size * 1.2 ? end + size * 1.5 : place
    end = x + width
    return { text, x, y, width, size, look }
  })
  return isListed ? [bullet, ...texts] : texts
}

/** Sets a line on one side of the middle, and its date on the other. */
function setBeside(
  { random }: Dice,
  { line }: MadeLine,
  { width, margin }: Frame,
  isLeft: boolean,
  y: number,
  size: number,
): PageText[] {
  const look = line.look ?? ''
  const middle = width / 2
  let x = isLeft ? margin : middle + 14
  return line.text.split('\t').map((text): PageText => {
    const own = widthOf(text, size)
    if (isDated(text)) {
      const date = isLeft ? middle + 14 : middle - 14 - own
      return { text, x: date, y: y - random() * size * 0.35, width: own, size, look: `${look} #1` }
    }
    const place = x
    x += own + size * 1.5
    return { text, x: place, y, width: own, size, look }
  })
}

function setAtRight({ line }: MadeLine, { width, margin }: Frame, y: number, size: number) {
  const cells = line.text.split('\t').map((text) => ({ text, width: widthOf(text, size) }))
  const whole = cells.reduce((sum, cell) => sum + cell.width + size * 1.5, -size * 1.5)
  let x = Math.max(width * 0.4, width - margin - whole)
  return cells.map((cell): PageText => {
    const place = x
    x += cell.width + size * 1.5
    return { ...cell, x: place, y, size, look: line.look ?? '' }
  })
}

/** From where to where the lines of a column go. */
function edgesOf(
  frame: Frame,
  made: MadeLine,
  column: Column,
  isHeaded: boolean,
): [number, number] {
  const { kind, width, margin, split, right } = frame
  if (column === 'left') return [margin, split]
  const isBeside = kind === 'beside' && isHeaded && made.role !== 'H'
  return [column === 'right' || isBeside ? right : margin, width - margin]
}

/** The column of headings is as wide as the longest one. */
function besideHeadings(frame: Frame, made: MadeLine[], scale: number): Frame {
  const headings = made.filter(({ role }) => role === 'H')
  const widths = headings.map(({ line }) => widthOf(line.text, (line.size || frame.size) * scale))
  const split = Math.max(frame.split, frame.margin + Math.max(0, ...widths))
  return { ...frame, split, right: split + frame.right - frame.split }
}

export function makePage(random: Random): MadePage {
  const dice = createDice(random)
  const planned = makeFrame(dice)
  const { kind, size, width } = planned
  const style = makeStyle(dice, planned)
  const made = makeResume(random, columnsOf(planned))
  const sizes = made.map(({ line }) => line.size).toSorted((a, b) => a - b)
  const scale = size / (sizes[Math.floor(sizes.length / 2)] || size)
  const frame = kind === 'beside' ? besideHeadings(planned, made, scale) : planned
  const heights = { across: 60, left: 0, right: 0 }
  const texts: PageText[] = []
  let [above, besideFrom] = [0, 0]
  // The person's name stands at the left, all else about them at the right.
  const isTopParted = kind === 'across' && made[0]?.section === 'person' && dice.chance(0.2)
  let [top, isHeaded] = [0, false]
  for (const [at, one] of made.entries()) {
    const letters = (one.line.size || size) * scale
    const column = kind === 'columns' ? one.column : 'across'
    // Columns begin below what stands across the page.
    if (column !== 'across') heights[column] ||= heights.across + letters * 1.5
    const gap = Math.max(1, one.line.gap ?? 1)
    const step = Math.max(letters, above * 0.8) * style.leading * gap
    const isHeading = one.role === 'H'
    const isOnTop = isTopParted && top >= 0 && isAboutPerson(one) && !isHeading
    if (isOnTop && at > 0) {
      top += letters * style.leading
      texts.push(...setAtRight(one, frame, top, letters))
      continue
    }
    if (isOnTop) top = heights.across + letters * dice.random()
    else if (top > 0) [heights.across, top] = [Math.max(heights.across, top), -1]
    // What a heading stands beside begins on its line.
    if (besideFrom > 0 && !isHeading) heights[column] = besideFrom
    else heights[column] += step
    const y = heights[column]
    const isInTime = frame.isZigzag && isExperience(one) && !isHeading
    texts.push(
      ...(isInTime
        ? setBeside(dice, one, frame, one.entry % 2 === 0, y, letters)
        : setLine(dice, style, one, edgesOf(frame, one, column, isHeaded), y, letters)),
    )
    besideFrom = kind === 'beside' && isHeading ? besideFrom || heights[column] : 0
    above = letters
    isHeaded ||= isHeading
  }
  const at = kind === 'across' ? 0 : (frame.split + frame.right) / 2
  return { texts, width, rules: [], way: { kind, at }, made }
}
