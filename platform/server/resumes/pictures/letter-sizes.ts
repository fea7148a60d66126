import type { LetterSize } from './lines-of-letters'
import { type Narrowing, scaleAt } from './narrowing'
import type { ReadStrip } from './recognition'

const middleOf = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/** Measured letters of one size differ by less: those of the next one are some five hundredths larger. */
const ALIKE = 0.025
/** Two or three letters measure less well. */
const MANY = 4

const areAlike = (one: number, other: number, most = ALIKE) => Math.abs(one / other - 1) < most

/** The sizes that a page is written in, the usual one first. */
function groupsOf(sizes: LetterSize[]): number[] {
  const groups: number[] = []
  let left = sizes.filter(({ count }) => count >= MANY)
  const lettersLike = ({ size }: LetterSize) =>
    left.reduce((sum, other) => sum + (areAlike(other.size, size) ? other.count : 0), 0)
  while (left.length > 0) {
    const counts = left.map(lettersLike)
    const usual = left[counts.indexOf(Math.max(...counts))]!.size
    groups.push(middleOf(left.filter(({ size }) => areAlike(size, usual)).map(({ size }) => size))!)
    left = left.filter(({ size }) => !areAlike(size, usual))
  }
  return groups
}

/** Where no Chinese letters tell their size, the thickness of a line's core does. */
const sizeByCore = (times: number) =>
  times < 0.7 ? 0.75 : times < 1.2 ? 1 : times < 1.75 ? 1.3 : 2

/** How large the letters of each line are, in pixels at the middle of the page. */
export function sizesOf(lines: ReadStrip[], narrowing: Narrowing): (line: ReadStrip) => number {
  const sizeOf = ({ letter, y }: ReadStrip) =>
    letter && { ...letter, size: letter.size / scaleAt(narrowing, y) }
  const coreOf = ({ core, y }: ReadStrip) => core / scaleAt(narrowing, y)
  const known = lines.flatMap((line) => sizeOf(line) ?? [])
  const groups = groupsOf(known)
  const usualCore = middleOf(lines.map(coreOf))!
  // A box reaches a little over its letters.
  const usual =
    middleOf(known.map(({ size }) => size)) ?? middleOf(lines.map(({ height }) => height))! * 0.82
  return (line) => {
    const { size, count } = sizeOf(line) ?? {
      size: usual * sizeByCore(coreOf(line) / usualCore),
      count: 0,
    }
    const nearest = groups.toSorted((a, b) => Math.abs(a - size) - Math.abs(b - size))[0]
    const isNear = nearest && areAlike(nearest, size, count < MANY ? 0.1 : 2 * ALIKE)
    return isNear ? nearest : size
  }
}
